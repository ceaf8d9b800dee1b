import type { ComponentProps } from 'react';
import { TextInput as HostInput, StyleSheet, type TextStyle } from 'react-native';
import { Effect } from '../../../effect';
import { isBrowser } from '../../../platform/Platform';
import type { Action } from '../../framework/component';
import { withActions } from '../withActions';
import { isSubmittingEnter, type KeyPress } from './isSubmittingEnter';
import { useTypedText } from './useTypedText';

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
  /** Called when Enter is pressed in a multiline input, instead of starting a new line. Never called on phones. */
  readonly onEnter?: (() => Action) | undefined;
};

/**
 * Shows typed text at once, without waiting until the parent passes it back as `value`. Any other new `value` replaces
 * the text, for example when the parent clears the input after sending.
 * A multiline input grows with its content up to the `maxHeight` of its style. On iOS, longer text can only be reached
 * if `scrollEnabled` is set.
 */
export const TextInput = ({ value, onChangeText, onSelectionChange, onEnter, style, ...props }: Props) => {
  const { text, newSelection, setTypedText, setSelection } = useTypedText(value);
  return (
    <Host
      // In browsers, submitting keeps the focus in the input. On phones, it removes the focus and hides the keyboard.
      {...(isBrowser && props.onSubmitEditing ? { submitBehavior: 'submit' } : {})}
      // On iOS, an input that can scroll by itself does not make its form scroll to the cursor. The keyboard covers it.
      scrollEnabled={false}
      {...props}
      {...(value !== undefined && { value: text })}
      {...(newSelection && { selection: newSelection })}
      onChangeText={(typed) => {
        if (value !== undefined) setTypedText(typed);
        return onChangeText?.(typed) ?? Effect.void;
      }}
      onSelectionChange={(event) => {
        if (value !== undefined) setSelection(event.nativeEvent.selection);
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
