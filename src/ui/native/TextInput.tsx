import type { ComponentProps } from 'react';
import { TextInput as HostInput, StyleSheet, type TextStyle } from 'react-native';
import { Effect } from '../../effect';
import { isBrowser } from '../../platform/Platform';
import type { Action } from '../framework/component';
import { isSubmittingEnter, type KeyPress } from './isEnter';
import { useTypedText } from './useTypedText';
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
  /** Called for Enter in a multiline input, instead of starting a new line. Only in browsers: phones have a button. */
  readonly onEnter?: (() => Action) | undefined;
};

/**
 * Shows typed text at once, even if the parent passes it back later. Any other new `value` replaces the text.
 * A multiline input grows with its content up to the `maxHeight` of its style.
 */
export const TextInput = ({ value, onChangeText, onSelectionChange, onEnter, style, ...props }: Props) => {
  const { text, newSelection, type, select } = useTypedText(value);
  return (
    <Host
      // Phones keep the default, which also hides the keyboard.
      {...(isBrowser && props.onSubmitEditing ? { submitBehavior: 'submit' } : {})}
      {...props}
      {...(value !== undefined && { value: text })}
      {...(newSelection && { selection: newSelection })}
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
          if (!isSubmittingEnter(event as KeyPress)) return Effect.void;
          event.preventDefault();
          return onEnter();
        },
      })}
      style={[styles.input, props.multiline && growing, style]}
    />
  );
};

const styles = StyleSheet.create({ input: { minWidth: 0, outlineStyle: 'solid', outlineWidth: 0 } });
/** Lets a multiline input grow with its content in a browser. Phones do so by default and do not know this property. */
const growing = { fieldSizing: 'content' } as TextStyle;
