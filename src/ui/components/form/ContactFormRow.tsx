import { useEffect, useRef } from 'react';
import { StyleSheet, Text, type TextInputInstance, View } from 'react-native';
import { Effect } from '../../../effect';
import { isAndroid } from '../../../platform/Platform';
import type { Action, Signal } from '../../framework/component';
import { StateAndSignal } from '../../framework/kinds';
import { TouchableOpacity } from '../../native/TouchableOpacity';
import { TextInput } from '../../native/typing/TextInput';
import { Colors } from '../../style/Colors';
import { Container } from '../../style/Container';
import { Dimensions } from '../../style/Dimensions';
import { FontSize } from '../../style/FontSize';
import { TouchableIcon } from '../TouchableIcon';
import { FieldError } from './FieldError';

export interface ContactFormRowItem {
  readonly value: string;
  /** Also the field's name for screen readers. */
  readonly placeholder: string;
  readonly keyboardType?: 'phone-pad' | 'email-address';
  /** The error message, or '' if the value is valid. If all fields omit it, the row has no space for messages. */
  readonly problem?: string;
  readonly multiline?: boolean;
  /** If false, the field is a button that opens another screen for choosing the value. */
  readonly editable?: boolean;
}
export interface ContactFormRow {
  readonly items: readonly ContactFormRowItem[];
  readonly trailingIcon?: Pick<TouchableIcon, 'aria-label' | 'glyph' | 'enabled' | 'hideWhenDisabled'>;
  /** Gives the keyboard a "next" key, which sends `FocusNext`. */
  readonly nextOnLast?: boolean;
  /** Focuses the row's input when this becomes true. */
  readonly focused?: boolean;
  readonly autoCapitalize?: 'none' | 'words' | 'sentences';
  /** Set while the form is being sent. */
  readonly readOnly?: boolean;
}

export type ContactFormRowEvent =
  | { readonly __tpe: 'ItemChanged'; readonly changedText: string }
  | { readonly __tpe: 'OnFocus'; readonly index: number }
  | { readonly __tpe: 'OnBlur'; readonly index: number }
  | { readonly __tpe: 'FocusNext' }
  | { readonly __tpe: 'ItemPressed' }
  | { readonly __tpe: 'IconPressed' };

interface Field extends ContactFormRowItem, Omit<ContactFormRow, 'items' | 'trailingIcon'> {
  readonly hasFocus: boolean;
  readonly onFocus: () => Action;
  readonly onBlur: () => Action;
  readonly send: Signal<ContactFormRowEvent>;
}

const Field = ({ value, placeholder, problem, multiline = false, focused, nextOnLast, hasFocus, ...props }: Field) => {
  const { autoCapitalize, send } = props;
  const input = useRef<TextInputInstance>(null);
  useEffect(() => {
    if (focused) input.current?.focus();
  }, [focused]);
  return (
    <TextInput
      ref={input}
      autoFocus={focused}
      aria-label={problem && !hasFocus ? `${placeholder}: ${problem}` : placeholder}
      placeholder={placeholder}
      placeholderTextColor={Colors.grayDark}
      value={value}
      readOnly={props.readOnly}
      multiline={multiline}
      keyboardType={props.keyboardType}
      autoCapitalize={autoCapitalize}
      autoCorrect={autoCapitalize === 'sentences'}
      returnKeyType={nextOnLast ? 'next' : multiline ? 'default' : 'done'}
      {...(nextOnLast && { submitBehavior: 'submit', onSubmitEditing: () => send({ __tpe: 'FocusNext' }) })}
      onChangeText={(changedText) => send({ __tpe: 'ItemChanged', changedText })}
      onFocus={props.onFocus}
      onBlur={props.onBlur}
      style={[
        styles.field,
        Container.fill,
        multiline && styles.multiline,
        hasFocus && styles.focused,
        problem ? styles.wrong : undefined,
      ]}
    />
  );
};

interface RowState {
  readonly focusedIndex?: number;
  /** Whether a field of the row has lost the focus before. Until then, empty fields are not marked as wrong. */
  readonly wasVisited: boolean;
}

/** A row of form fields. An invalid value turns red at once, and a message follows when the field loses the focus. */
export const ContactFormRow = StateAndSignal<ContactFormRow, ContactFormRowEvent>()({
  displayName: 'ContactFormRow',
  initialState: (): RowState => ({ wasVisited: false }),
  render: ({ props: { items, trailingIcon, ...row }, state: { focusedIndex, wasVisited }, send, modifyState }) => {
    const problems = items.map(({ value, problem }) => (value !== '' || wasVisited ? problem : ''));
    return (
      <View>
        <View style={styles.row}>
          {items.map((item, index) =>
            item.editable === false ? (
              <TouchableOpacity
                key={item.placeholder}
                aria-label={`${item.placeholder}: ${item.value}`}
                onPress={() => send({ __tpe: 'ItemPressed' })}
                style={[styles.field, styles.choice]}
              >
                <Text style={styles.text}>{item.value}</Text>
              </TouchableOpacity>
            ) : (
              <Field
                key={item.placeholder}
                {...item}
                {...row}
                problem={problems[index] ?? ''}
                hasFocus={focusedIndex === index}
                send={send}
                onFocus={() =>
                  Effect.andThen(
                    modifyState(({ wasVisited }) => ({ wasVisited, focusedIndex: index })),
                    send({ __tpe: 'OnFocus', index }),
                  )
                }
                onBlur={() =>
                  Effect.andThen(
                    modifyState(() => ({ wasVisited: true })),
                    send({ __tpe: 'OnBlur', index }),
                  )
                }
              />
            ),
          )}
          {trailingIcon && (
            <TouchableIcon
              {...trailingIcon}
              iconStyle={styles.icon}
              boxStyle={styles.iconBox}
              signal={() => send({ __tpe: 'IconPressed' })}
            />
          )}
        </View>
        {items.some(({ problem }) => problem !== undefined) && (
          <FieldError>
            {/* Empty fields have no message here: the text above the form's submit button says what is missing. */}
            {focusedIndex === undefined && problems.find((problem, index) => problem && items[index]?.value !== '')}
          </FieldError>
        )}
      </View>
    );
  },
});

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'flex-end', gap: Dimensions.space8 },
  field: {
    minHeight: Dimensions.space48,
    paddingVertical: Dimensions.space8,
    borderBottomWidth: Dimensions.space1,
    borderColor: isAndroid ? Colors.grayBlack : Colors.grayLight,
    color: Colors.grayBlack,
    fontSize: FontSize.size14,
  },
  multiline: {
    paddingVertical: 13,
    ...(!isAndroid && {
      paddingHorizontal: Dimensions.space8,
      borderWidth: Dimensions.space1,
      borderRadius: Dimensions.space4,
    }),
  },
  // As wide as its text. With `flex`, phones would add a share of the row to the least width.
  choice: { justifyContent: 'center', minWidth: 80, maxWidth: '40%' },
  text: { color: Colors.grayBlack, fontSize: FontSize.size14 },
  focused: { borderColor: Colors.green },
  wrong: { borderColor: Colors.red, color: Colors.red },
  icon: { color: Colors.gray },
  iconBox: { width: Dimensions.minTouchSize, height: Dimensions.space48 },
});
