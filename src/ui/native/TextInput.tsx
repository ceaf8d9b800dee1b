import type { ComponentProps } from 'react';
import { TextInput as HostInput, StyleSheet, type TextStyle } from 'react-native';
import { Effect } from '../../effect';
import { isBrowser } from '../../platform/Platform';
import type { Action } from '../framework/component';
import { isEnter, type KeyPress } from './isEnter';
import { useTyping } from './useTyping';
import { withActions } from './withActions';

const Host = withActions(
  HostInput,
  'onBlur',
  'onChangeText',
  'onContentSizeChange',
  'onFocus',
  'onKeyPress',
  'onSelectionChange',
  'onSubmitEditing',
);
type Props = ComponentProps<typeof Host> & {
  /** For several lines in a browser, where Enter then begins no new one. Phones have a button for it. */
  readonly onEnter?: (() => Action) | undefined;
};

/**
 * Shows at once what is typed, though its owner may pass it back later, and takes over every other text that the owner
 * passes. Several lines grow with their content up to the style's `maxHeight`.
 */
export const TextInput = ({ value, onChangeText, onSelectionChange, onEnter, style, ...props }: Props) => {
  const { text, moved, type, select } = useTyping(value);
  return (
    <Host
      {...(isBrowser && props.onSubmitEditing ? { submitBehavior: 'submit' } : {})} // phones take their keyboard away
      {...props}
      {...(value !== undefined && { value: text })}
      {...(moved && { selection: moved })}
      onChangeText={(typed) => {
        if (value !== undefined) type(typed);
        return onChangeText?.(typed) ?? Effect.void;
      }}
      onSelectionChange={(event) => {
        if (value !== undefined) select(event.nativeEvent.selection);
        return onSelectionChange?.(event) ?? Effect.void;
      }}
      {...(onEnter && {
        onKeyPress: (event) => {
          if (!isEnter(event as KeyPress)) return Effect.void;
          event.preventDefault();
          return onEnter();
        },
      })}
      style={[styles.input, props.multiline && growing, style]}
    />
  );
};

const styles = StyleSheet.create({ input: { minWidth: 0, outlineStyle: 'solid', outlineWidth: 0 } });
/** Phones do this by themselves and know no such property. */
const growing = { fieldSizing: 'content' } as TextStyle;
