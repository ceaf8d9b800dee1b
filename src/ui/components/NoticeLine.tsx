import { type ComponentProps, useContext } from 'react';
import { StyleSheet, Text, View, type ViewStyle } from 'react-native';
import { Effect } from '../../effect';
import type { Notices } from '../../services/Notices';
import { SourcedComponent } from '../framework/kinds';
import { InFront, Shown } from '../framework/useSessionState';
import { Labels } from '../labels/Labels';
import { AlertText } from '../native/AlertText';
import { TouchableOpacity } from '../native/TouchableOpacity';
import { Colors } from '../style/Colors';
import { Dimensions } from '../style/Dimensions';
import { FontSize } from '../style/FontSize';
import { Icons } from '../style/Icons';
import { Icon } from './Icon';

const Line = SourcedComponent<{ readonly notices: Notices }>()({
  displayName: 'NoticeLine',
  source: (_, { notices }) => notices.source,
  render: ({ props: { notices }, value }) => {
    if (!value) return null;
    const { text, open } = value;
    const { open: toOpen, close } = Labels.iconButtons;
    return (
      <TouchableOpacity
        aria-label={`${text} ${open ? toOpen : close}`}
        onPress={() => Effect.andThen(notices.clear, open ?? Effect.void)}
        style={styles.line}
      >
        <AlertText style={styles.text}>{text}</AlertText>
        {open ? <Text style={styles.open}>{toOpen}</Text> : <Icon glyph={Icons.close} style={styles.icon} />}
      </TouchableOpacity>
    );
  },
});

/**
 * Tells what the app could not do. It lies over the part of a screen where people press least: so nothing moves when it
 * comes and goes.
 */
export const NoticeLine = ({ place, ...props }: ComponentProps<typeof Line> & { readonly place: ViewStyle }) => {
  const shown = useContext(Shown);
  const inFront = useContext(InFront);
  return (
    shown &&
    inFront && (
      <View style={[styles.place, place]}>
        <Line {...props} />
      </View>
    )
  );
};

const styles = StyleSheet.create({
  place: { position: 'absolute', left: 0, right: 0, zIndex: 1 },
  line: {
    minHeight: Dimensions.target,
    flexDirection: 'row',
    alignItems: 'center',
    gap: Dimensions.space8,
    paddingVertical: Dimensions.space8,
    paddingHorizontal: Dimensions.standard,
    // Seen where the panel below it is black too.
    borderColor: Colors.grayDark,
    borderTopWidth: Dimensions.space1,
    borderBottomWidth: Dimensions.space1,
    backgroundColor: Colors.grayBlack,
  },
  text: { flex: 1, color: Colors.white, fontSize: FontSize.size15 },
  open: { color: Colors.white, fontSize: FontSize.size15, fontWeight: 'bold' },
  icon: { color: Colors.white, fontSize: FontSize.size20 },
});
