import { FlatList, type StyleProp, StyleSheet, Text, View, type ViewStyle } from 'react-native';
import type { HashTagConfig } from '../../../messages/config/HashTagConfig';
import type { HashTag } from '../../../messages/shared/HashTag';
import type { HashTagId } from '../../../messages/shared/Ids';
import type { Action } from '../../framework/component';
import { PropsAndSignal } from '../../framework/kinds';
import { Labels } from '../../labels/Labels';
import { TouchableOpacity } from '../../native/TouchableOpacity';
import { Colors } from '../../style/Colors';
import { Container } from '../../style/Container';
import { Dimensions } from '../../style/Dimensions';
import { InputBar } from '../message/InputBar';
import { completeHashTag, hashTagsIn, suggestHashTags } from './hashTagText';

export interface TextInputWithHashTags {
  readonly value?: string | undefined;
  readonly placeholder?: string;
  /** The text of the send button. Without it, there is no button. */
  readonly sendLabel?: string;
  readonly hashTags: ReadonlyMap<HashTagId, HashTagConfig>;
  readonly style?: StyleProp<ViewStyle>;
  /** Shows the button to attach a file. Only has an effect on Android. */
  readonly attachEnabled: boolean;
  /** Focuses the input when it appears. Set if the user has just opened it. */
  readonly autoFocus?: boolean;
}

export type TextInputWithHashTagsEvent =
  /** `text` is left out if it is blank. `hashTags` are the configured hashtags that the text mentions. */
  | { readonly __tpe: 'InputChanged'; readonly text?: string; readonly hashTags: ReadonlySet<HashTag> }
  | { readonly __tpe: 'SendPressed' }
  | { readonly __tpe: 'AttachFilePressed' };

interface Suggestions {
  readonly configs: readonly HashTagConfig[];
  readonly onPick: (config: HashTagConfig) => Action;
}
const Suggestions = ({ configs, onPick }: Suggestions) => (
  <View style={Container.input.suggestionRow}>
    <FlatList
      horizontal
      showsHorizontalScrollIndicator={false}
      keyboardShouldPersistTaps="always"
      data={configs}
      keyExtractor={({ id }) => id}
      renderItem={({ item }) => (
        <TouchableOpacity onPress={() => onPick(item)} style={styles.touch}>
          <View style={Container.hashTagList.chip(Colors.grayDark)}>
            <Text style={Container.hashTagList.text}>#{item.hashTag}</Text>
          </View>
        </TouchableOpacity>
      )}
    />
  </View>
);

/** The input for notes. Suggests the company's hashtags when the user types "#", and sends the hashtags in the text. */
export const TextInputWithHashTags = PropsAndSignal<TextInputWithHashTags, TextInputWithHashTagsEvent>()({
  displayName: 'TextInputWithHashTags',
  render: ({ props, send }) => {
    const { value, placeholder, sendLabel, hashTags, style, attachEnabled, autoFocus } = props;
    return (
      <View style={[styles.box, style]}>
        <InputBar
          value={value}
          placeholder={placeholder || Labels.notes.writeNote}
          sendLabel={sendLabel}
          attachEnabled={attachEnabled}
          autoFocus={autoFocus}
          onChange={(text) =>
            send({
              __tpe: 'InputChanged',
              ...(text.trim() !== '' && { text }),
              hashTags: hashTagsIn(text, hashTags.values()),
            })
          }
          onSend={() => send({ __tpe: 'SendPressed' })}
          onAttach={() => send({ __tpe: 'AttachFilePressed' })}
          renderAbove={({ text, cursor, replaceText }) => {
            const configs = cursor === undefined ? [] : suggestHashTags(text, cursor, hashTags.values());
            if (cursor === undefined || configs.length === 0) return null;
            const pick = (config: HashTagConfig) => {
              const completed = completeHashTag(text, cursor, config);
              return replaceText(completed.text, completed.cursor);
            };
            return <Suggestions configs={configs} onPick={pick} />;
          }}
        />
      </View>
    );
  },
});

const styles = StyleSheet.create({
  box: { flexShrink: 1 },
  touch: { minHeight: Dimensions.minTouchSize, justifyContent: 'center' },
});
