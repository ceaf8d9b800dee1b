import { StyleSheet } from 'react-native';
import type { Notices } from '../../services/Notices';
import { SourcedComponent } from '../framework/kinds';
import { Labels } from '../labels/Labels';
import { AlertText } from '../native/AlertText';
import { TouchableOpacity } from '../native/TouchableOpacity';
import { Colors } from '../style/Colors';
import { Dimensions } from '../style/Dimensions';
import { FontSize } from '../style/FontSize';
import { Icons } from '../style/Icons';
import { Icon } from './Icon';

/** Tells what the app could not do, above everything else, so that it covers no button. A press takes it away. */
export const NoticeLine = SourcedComponent<{ readonly notices: Notices }>()({
  displayName: 'NoticeLine',
  source: (_, { notices }) => notices.source,
  render: ({ props, value }) =>
    value && (
      <TouchableOpacity
        aria-label={`${value.text} ${Labels.iconButtons.close}`}
        onPress={() => props.notices.clear}
        style={styles.line}
      >
        <AlertText style={styles.text}>{value.text}</AlertText>
        <Icon glyph={Icons.close} style={styles.icon} />
      </TouchableOpacity>
    ),
});

const styles = StyleSheet.create({
  line: {
    minHeight: Dimensions.target,
    flexDirection: 'row',
    alignItems: 'center',
    gap: Dimensions.space8,
    paddingVertical: Dimensions.space8,
    paddingHorizontal: Dimensions.standard,
    backgroundColor: Colors.grayBlack,
  },
  text: { flex: 1, color: Colors.white, fontSize: FontSize.size15 },
  icon: { color: Colors.white, fontSize: FontSize.size20 },
});
