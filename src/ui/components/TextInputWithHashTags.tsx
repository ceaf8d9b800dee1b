import { FlatList, type StyleProp, StyleSheet, Text, View, type ViewStyle } from 'react-native';
import type { HashTagConfig } from '../../messages/config/HashTagConfig';
import type { HashTag } from '../../messages/shared/HashTag';
import type { HashTagId } from '../../messages/shared/Ids';
import type { Action } from '../framework/component';
import { PropsAndSignal } from '../framework/kinds';
import { Labels } from '../labels/Labels';
import { useEasedLayout } from '../native/motion';
import { TouchableOpacity } from '../native/TouchableOpacity';
import { Colors } from '../style/Colors';
import { Container } from '../style/Container';
import { Dimensions } from '../style/Dimensions';
import { completeHashTag, hashTagsIn, suggestedHashTags } from './hashTagText';
import { InputBar } from './InputBar';

export interface TextInputWithHashTags {
  readonly value?: string | undefined;
  readonly placeholder?: string;
  /** Without it there is no button to send. */
  readonly sendLabel?: string;
  readonly hashTags: ReadonlyMap<HashTagId, HashTagConfig>;
  readonly style?: StyleProp<ViewStyle>;
  /** On Android, where files can be attached. */
  readonly attachEnabled: boolean;
  /** It stands where the user has just chosen to write. */
  readonly autoFocus?: boolean;
}

export type TextInputWithHashTagsEvent =
  /** Without a text if only blanks are left, and with the configured hashtags that it mentions. */
  | { readonly __tpe: 'InputChanged'; readonly text?: string; readonly hashTags: ReadonlySet<HashTag> }
  | { readonly __tpe: 'SendPressed' }
  | { readonly __tpe: 'AttachFilePressed' };

interface Suggestions {
  readonly configs: readonly HashTagConfig[];
  readonly onPick: (config: HashTagConfig) => Action;
}
const Suggestions = ({ configs, onPick }: Suggestions) => {
  useEasedLayout(configs.map(({ id }) => id).join());
  return (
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
};

/** Where notes are written. It offers the company's hashtags while one is typed, and tells which ones the text has. */
export const TextInputWithHashTags = PropsAndSignal<TextInputWithHashTags, TextInputWithHashTagsEvent>()({
  displayName: 'TextInputWithHashTags',
  render: ({ props, send }) => {
    const { value, placeholder, sendLabel, hashTags, style, attachEnabled, autoFocus } = props;
    return (
      <View style={style}>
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
          above={({ text, cursor, rewrite }) => {
            const configs = cursor === undefined ? [] : suggestedHashTags(text, cursor, hashTags.values());
            if (cursor === undefined || configs.length === 0) return null;
            const pick = (config: HashTagConfig) => {
              const completed = completeHashTag(text, cursor, config);
              return rewrite(completed.text, completed.cursor);
            };
            return <Suggestions configs={configs} onPick={pick} />;
          }}
        />
      </View>
    );
  },
});

const styles = StyleSheet.create({ touch: { minHeight: Dimensions.target, justifyContent: 'center' } });
