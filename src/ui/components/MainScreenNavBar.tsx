import { createContext, type ReactNode, useContext } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { isAndroid } from '../../platform/Platform';
import * as MainScreenStateSyntax from '../../session/MainScreenStateSyntax';
import { type Action, RuntimeContext } from '../framework/component';
import { useScreenTitle } from '../framework/useScreenTitle';
import { useSessionState } from '../framework/useSessionState';
import { Labels } from '../labels/Labels';
import { QvLoader } from '../native/QvLoader';
import { Colors } from '../style/Colors';
import { Dimensions } from '../style/Dimensions';
import { FontSize } from '../style/FontSize';
import { Icons } from '../style/Icons';
import { ConnectionLine } from './ConnectionLine';
import { Icon } from './Icon';
import { TouchableIcon } from './TouchableIcon';
import { TouchableText } from './TouchableText';

export const barHeight = isAndroid ? Dimensions.space48 : 64;

/** For what screens put into the bar. */
export const NavBarStyle = StyleSheet.create({
  iconBox: { width: barHeight, height: barHeight },
  titleBox: { height: barHeight, flex: 1, flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between' },
  titleText: { fontWeight: 'bold', fontSize: FontSize.size16, flexShrink: 1 },
});

const BarColor = createContext<string>(Colors.white);
/** The colour of texts and icons in the bar. */
export const useBarColor = () => ({ color: useContext(BarColor) });

interface Props {
  /** The first button: back to the screen before, or to the menu. */
  readonly leading: 'back' | 'menu';
  readonly children?: ReactNode;
}

/** The bar above every screen. It is yellow while the app is not connected. */
export const MainScreenNavBar = ({ leading, children }: Props) => {
  const { navigator } = useContext(RuntimeContext);
  const connected = useSessionState(MainScreenStateSyntax.isConnected);
  const loginRefused = useSessionState(({ connectionProblem }) => connectionProblem === 'LoginRefused');
  const button = {
    back: { name: Labels.iconButtons.back, glyph: Icons.back, press: navigator.popOrExit },
    menu: { name: Labels.iconButtons.menu, glyph: Icons.menu, press: navigator.openDrawer('left') },
  }[leading];
  const color = connected ? Colors.white : Colors.grayBlack;
  return (
    <View role="banner" style={[styles.bar, connected && styles.connected]}>
      <TouchableIcon
        aria-label={button.name}
        glyph={button.glyph}
        iconStyle={{ color }}
        boxStyle={NavBarStyle.iconBox}
        signal={() => button.press}
      />
      {!loginRefused && <BarColor value={color}>{children}</BarColor>}
      <ConnectionLine titleStart={barHeight} />
    </View>
  );
};

/** An icon that is pressed with what it stands in. */
export const NavBarIcon = ({ glyph, busy }: { readonly glyph: Icons; readonly busy?: boolean }) => {
  const { color } = useBarColor();
  return busy ? (
    <QvLoader {...QvLoader.tiny} colour={color} />
  ) : (
    <Icon glyph={glyph} style={[styles.icon, { color }]} />
  );
};

export const NavBarTextButton = (props: { readonly text: string; readonly signal: () => Action }) => (
  <TouchableText {...props} textStyle={useBarColor()} touchStyle={styles.textButton} />
);

interface Title {
  readonly children: string;
  /** Nobody sees it. */
  readonly onlyHeard?: boolean;
}
export const NavBarTitle = ({ children: title, onlyHeard }: Title) => {
  const color = useBarColor();
  const id = useScreenTitle(title);
  return (
    <View style={NavBarStyle.titleBox}>
      {title !== '' && (
        <Text role="heading" id={id} aria-label={title} numberOfLines={1} style={[NavBarStyle.titleText, color]}>
          {!onlyHeard && title}
        </Text>
      )}
    </View>
  );
};

const styles = StyleSheet.create({
  bar: {
    height: barHeight,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    zIndex: 1, // what says that it is not connected may be higher than the room below its icons
    backgroundColor: Colors.yellow,
  },
  connected: { backgroundColor: Colors.green },
  icon: { fontSize: FontSize.size24 },
  textButton: { height: barHeight },
});
