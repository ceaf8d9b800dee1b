import { StyleSheet, Text, View } from 'react-native';
import type { HashTagConfig } from '../../../messages/config/HashTagConfig';
import type { HashTag } from '../../../messages/shared/HashTag';
import type { HashTagId } from '../../../messages/shared/Ids';
import { Pure } from '../../framework/kinds';
import { Dimensions } from '../../style/Dimensions';

export interface HashTagDisplay {
  readonly hashTag: HashTag;
  readonly configs: ReadonlyMap<HashTagId, HashTagConfig>;
}

/** A contact's hashtag, with its value if it has one: "#Floor: 3". */
export const HashTagDisplay = Pure<HashTagDisplay>()({
  displayName: 'HashTagDisplay',
  render: ({ props: { hashTag, configs } }) => {
    const config = configs.get(hashTag.hashTagId);
    if (!config || hashTag.__tpe === 'SkillHashTag') return null;
    if (hashTag.__tpe === 'SimpleHashTag') return <Text>#{config.hashTag}</Text>;
    const { value } = hashTag;
    return (
      <View style={styles.row}>
        <Text>#{config.hashTag}: </Text>
        <Text style={styles.value}>{value.__tpe === 'IntValue' ? value.int : value.string}</Text>
      </View>
    );
  },
});

const styles = StyleSheet.create({
  row: { flexDirection: 'row' },
  value: { marginLeft: Dimensions.space4, flexShrink: 1 },
});
