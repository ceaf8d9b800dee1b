import type { ReactNode } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { Labels } from '../labels/Labels';
import { QvLoader } from '../native/QvLoader';
import { Colors } from '../style/Colors';
import { Container } from '../style/Container';
import { Dimensions } from '../style/Dimensions';
import { FontSize } from '../style/FontSize';

interface Props {
  /** Missing for somebody who is not known. */
  readonly name: string | undefined;
  readonly at: number;
  /** It is still on its way. */
  readonly sending?: boolean | undefined;
  /** The picture in front of the name. */
  readonly children?: ReactNode;
}

/** Who has written or changed something, and when. */
export const AuthorLine = ({ name, at, sending, children }: Props) => (
  <View style={[Container.userCreated.header, styles.line]}>
    <View style={styles.author}>
      {children}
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
);

const styles = StyleSheet.create({
  /** Large texts stand below each other. */
  line: { flexWrap: 'wrap', columnGap: Dimensions.space8 },
  author: { flexDirection: 'row', alignItems: 'center', flexShrink: 1 },
  name: { color: Colors.grayBlack, flexShrink: 1 },
  time: { color: Colors.grayDark, fontSize: FontSize.size13 },
});
