import type { ReactNode } from 'react';
import { type StyleProp, StyleSheet, Text, View, type ViewStyle } from 'react-native';
import { Labels } from '../labels/Labels';
import { QvLoader } from '../native/QvLoader';
import { Colors } from '../style/Colors';
import { Dimensions } from '../style/Dimensions';
import { FontSize } from '../style/FontSize';

interface Props {
  /** The author's name, or undefined if the author is unknown. */
  readonly name: string | undefined;
  readonly at: number;
  /** Whether the content is still being sent. */
  readonly sending?: boolean | undefined;
  /** Shown before the name. */
  readonly picture?: ReactNode;
  readonly boxStyle?: StyleProp<ViewStyle>;
  readonly children: ReactNode;
}

/** A box with a comment, a note or a change in a contact's history, below the author's name and the date. */
export const AuthoredBox = ({ name, at, sending, picture, boxStyle, children }: Props) => (
  <View style={styles.item}>
    <View style={styles.header}>
      <View style={styles.author}>
        {picture}
        <Text numberOfLines={1} style={styles.name}>
          {name}
        </Text>
      </View>
      {sending ? (
        <QvLoader {...QvLoader.small} aria-label={Labels.chat.sending} />
      ) : (
        <Text numberOfLines={1} style={styles.time}>
          {Labels.dateTimeFormat.formatDate(at, true)}
        </Text>
      )}
    </View>
    <View style={[styles.box, boxStyle]}>{children}</View>
  </View>
);

const styles = StyleSheet.create({
  item: { alignSelf: 'stretch', marginVertical: Dimensions.space8, paddingHorizontal: Dimensions.standard },
  /** With a large font size, the date wraps below the name. */
  header: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    justifyContent: 'space-between',
    alignItems: 'center',
    columnGap: Dimensions.space8,
    marginBottom: Dimensions.space8,
  },
  author: { flexDirection: 'row', alignItems: 'center', flexShrink: 1 },
  name: { color: Colors.grayBlack, flexShrink: 1 },
  time: { color: Colors.grayDark, fontSize: FontSize.size13 },
  box: {
    alignSelf: 'stretch',
    padding: Dimensions.space8,
    backgroundColor: Colors.white,
    borderColor: Colors.gray,
    borderWidth: Dimensions.space1,
    borderRadius: Dimensions.space4,
  },
});
