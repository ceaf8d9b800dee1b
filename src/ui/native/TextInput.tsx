import { type ComponentProps, useState } from 'react';
import { TextInput as HostInput, StyleSheet, type TextStyle } from 'react-native';
import { Effect } from '../../effect';
import { withActions } from './withActions';

const Host = withActions(
  HostInput,
  'onBlur',
  'onChangeText',
  'onContentSizeChange',
  'onFocus',
  'onSelectionChange',
  'onSubmitEditing',
);
type Props = ComponentProps<typeof Host>;

interface Typing {
  /** What the owner passed last. */
  readonly value: string | undefined;
  readonly text: string | undefined;
  /** What was typed and may still come back as the owner's value. */
  readonly told: readonly string[];
}
const received = ({ text, told }: Typing, value: string | undefined): Typing =>
  value !== undefined && value !== text && told.includes(value)
    ? { value, text, told }
    : { value, text: value, told: [] };

/**
 * Shows at once what is typed, though its owner may pass it back later, and takes over every other text that the owner
 * passes. Several lines grow with their content up to the style's `maxHeight`.
 */
export const TextInput = ({ value, onChangeText, style, ...props }: Props) => {
  const [typing, setTyping] = useState<Typing>({ value, text: value, told: [] });
  if (value !== typing.value) setTyping(received(typing, value));
  const typed = (text: string) => {
    if (value !== undefined) setTyping((before) => ({ ...before, text, told: [...before.told, text] }));
    return onChangeText?.(text) ?? Effect.void;
  };
  return (
    <Host
      {...props}
      {...(value !== undefined && { value: typing.text })}
      onChangeText={typed}
      style={[styles.input, props.multiline && growing, style]}
    />
  );
};

const styles = StyleSheet.create({ input: { minWidth: 0, outlineStyle: 'solid', outlineWidth: 0 } });
/** Phones do this by themselves and know no such property. */
const growing = { fieldSizing: 'content' } as TextStyle;
