import { type StyleProp, StyleSheet, Text, View, type ViewStyle } from 'react-native';
import type { HashTagConfig } from '../../../messages/config/HashTagConfig';
import type { HashTag } from '../../../messages/shared/HashTag';
import type { HashTagId } from '../../../messages/shared/Ids';
import { Pure } from '../../framework/kinds';
import { Container } from '../../style/Container';

export interface HashTagList {
  readonly hashTags: Iterable<HashTag>;
  readonly configs: ReadonlyMap<HashTagId, HashTagConfig>;
  /** The background colour of each hashtag. */
  readonly color: string;
  readonly style?: StyleProp<ViewStyle>;
}

/** A list of hashtags, sorted by name and without duplicates. */
export const HashTagList = Pure<HashTagList>()({
  displayName: 'HashTagList',
  render: ({ props: { hashTags, configs, color, style } }) => {
    const names = new Set([...hashTags].flatMap(({ hashTagId }) => configs.get(hashTagId)?.hashTag ?? []));
    return (
      <View style={[styles.list, style]}>
        {[...names].sort().map((name) => (
          <View key={name} style={Container.hashTagList.chip(color)}>
            <Text style={Container.hashTagList.text}>#{name}</Text>
          </View>
        ))}
      </View>
    );
  },
});

const styles = StyleSheet.create({ list: { flexDirection: 'row', alignItems: 'center', flexWrap: 'wrap' } });
