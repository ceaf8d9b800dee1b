import { type ReactNode, useRef } from 'react';
import { StyleSheet, Text, type TextInputInstance, View } from 'react-native';
import { Effect } from '../../../effect';
import { isAndroid } from '../../../platform/Platform';
import type { Action } from '../../framework/component';
import { Labels } from '../../labels/Labels';
import { moveFocusInto } from '../../native/accessibility/focus';
import { TouchableOpacity } from '../../native/TouchableOpacity';
import { untilAutocorrected } from '../../native/typing/finishTyping';
import { TextInput } from '../../native/typing/TextInput';
import { useTypedText } from '../../native/typing/useTypedText';
import { Colors } from '../../style/Colors';
import { Container } from '../../style/Container';
import { Dimensions } from '../../style/Dimensions';
import { FontSize } from '../../style/FontSize';
import { Icons } from '../../style/Icons';
import { TouchableIcon } from '../TouchableIcon';

export interface InputContent {
  readonly text: string;
  /** Undefined while some of the text is selected, and until the input is focused for the first time. */
  readonly cursor: number | undefined;
  /** Replaces the text, moves the cursor and focuses the input. */
  readonly replaceText: (text: string, cursor: number) => Action;
}
interface Props {
  readonly value: string | undefined;
  readonly placeholder: string;
  /** The text of the send button. Without it, there is no button and Enter does not send. */
  readonly sendLabel?: string | undefined;
  readonly attachEnabled: boolean;
  readonly maxLength?: number | undefined;
  readonly autoFocus?: boolean | undefined;
  readonly onChange: (text: string) => Action;
  readonly onSend: (text: string) => Action;
  readonly onAttach: () => Action;
  /** Renders content above the bar, such as suggestions for the typed text. */
  readonly renderAbove?: (content: InputContent) => ReactNode;
}

/** An input that grows with its text, with buttons to attach a file and to send. */
export const InputBar = ({
  value = '',
  placeholder,
  sendLabel,
  attachEnabled,
  maxLength,
  autoFocus,
  ...props
}: Props) => {
  const { onChange, onSend, onAttach, renderAbove } = props;
  const input = useRef<TextInputInstance>(null);
  const { text, selection, setTypedText, setSelection } = useTypedText<string>(value);
  const empty = text.trim() === '';

  const replaceText = (next: string, cursor: number) => {
    setTypedText(next, { start: cursor, end: cursor });
    moveFocusInto(input.current!);
    return onChange(next);
  };
  const textToSend = useRef(text);
  textToSend.current = text;
  const sendNow = Effect.suspend(() => {
    const { current } = textToSend;
    if (current.trim() === '') return Effect.void;
    textToSend.current = ''; // prevents a quick second press from sending the text again
    if (input.current) moveFocusInto(input.current);
    setTypedText('', { start: 0, end: 0 }); // at once, because the user may type before the parent clears `value`
    return onSend(current);
  });
  const send = () => Effect.andThen(untilAutocorrected, sendNow);

  return (
    <>
      {renderAbove?.({
        text,
        cursor: selection?.start === selection?.end ? selection?.start : undefined,
        replaceText,
      })}
      <View style={[Container.input.inputRow, styles.shrinking]}>
        <TextInput
          ref={input}
          aria-label={placeholder}
          placeholder={placeholder}
          placeholderTextColor={Colors.grayDark}
          multiline
          scrollEnabled
          maxLength={maxLength}
          autoFocus={autoFocus}
          value={text}
          onChangeText={(typed) => {
            setTypedText(typed);
            return onChange(typed);
          }}
          onSelectionChange={({ nativeEvent }) => Effect.sync(() => setSelection(nativeEvent.selection))}
          onEnter={sendLabel === undefined ? undefined : send}
          style={styles.input}
        />
        {isAndroid && attachEnabled && (
          <TouchableIcon
            aria-label={Labels.task.addAttachment}
            glyph={Icons.attachment}
            boxStyle={styles.attach}
            signal={onAttach}
          />
        )}
        {sendLabel !== undefined && (
          <TouchableOpacity
            aria-label={empty ? `${sendLabel}: ${Labels.iconButtons.writeFirst}` : sendLabel}
            disabled={empty}
            onPress={send}
            style={[Container.centered, styles.send]}
          >
            <Text style={styles.label}>{sendLabel}</Text>
          </TouchableOpacity>
        )}
      </View>
    </>
  );
};

const styles = StyleSheet.create({
  /** If a keyboard leaves little room, a long text scrolls inside the input. The send button stays visible. */
  shrinking: { flexShrink: 1, minHeight: Dimensions.space48 },
  input: {
    flex: 1,
    minHeight: Dimensions.space48,
    maxHeight: 3 * Dimensions.space48,
    paddingVertical: 15,
    color: Colors.grayBlack,
    fontSize: FontSize.size15,
  },
  attach: { width: Dimensions.minTouchSize, height: Dimensions.space48 },
  send: { minWidth: Dimensions.minTouchSize, minHeight: Dimensions.space48, paddingLeft: Dimensions.space8 },
  label: { color: Colors.black, fontSize: FontSize.size15 },
});
