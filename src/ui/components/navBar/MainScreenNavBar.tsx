import { createContext, type ReactNode, useContext } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { isAndroid } from '../../../platform/Platform';
import * as MainScreenStateSyntax from '../../../session/MainScreenStateSyntax';
import { type Action, RuntimeContext } from '../../framework/component';
import { useScreenTitle } from '../../framework/useScreenTitle';
import { useSessionState } from '../../framework/useSessionState';
import { Labels } from '../../labels/Labels';
import { QvLoader } from '../../native/QvLoader';
import { Colors } from '../../style/Colors';
import { Dimensions } from '../../style/Dimensions';
import { FontSize } from '../../style/FontSize';
import { Icons } from '../../style/Icons';
import { Icon } from '../Icon';
import { TouchableIcon } from '../TouchableIcon';
import { TouchableText } from '../TouchableText';
import { ConnectionStatus } from './ConnectionStatus';

export const barHeight = isAndroid ? Dimensions.space48 : 64;

/** Styles for the content that screens add to the navigation bar. */
export const NavBarStyle = StyleSheet.create({
  iconBox: { width: barHeight, height: barHeight },
  titleBox: { height: barHeight, flex: 1, flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between' },
  titleText: { fontWeight: 'bold', fontSize: FontSize.size16, flexShrink: 1 },
});

const BarColorContext = createContext<string>(Colors.white);
/** Returns the colour of text and icons in the navigation bar, as a style. */
export const useBarTextStyle = () => ({ color: useContext(BarColorContext) });

interface Props {
  /** Whether the first button goes back or opens the menu. */
  readonly leading: 'back' | 'menu';
  readonly children?: ReactNode;
}

/** The navigation bar of every screen. Yellow while the app is not connected, otherwise green. */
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
      {!loginRefused && <BarColorContext value={color}>{children}</BarColorContext>}
      <ConnectionStatus titleStart={barHeight} />
    </View>
  );
};

/** The icon of a button in the navigation bar. The button around the icon handles the press. */
export const NavBarIcon = ({ glyph, busy }: { readonly glyph: Icons; readonly busy?: boolean }) => {
  const { color } = useBarTextStyle();
  return busy ? (
    <QvLoader {...QvLoader.tiny} colour={color} />
  ) : (
    <Icon glyph={glyph} style={[styles.icon, { color }]} />
  );
};

export const NavBarTextButton = (props: { readonly text: string; readonly signal: () => Action }) => (
  <TouchableText {...props} textStyle={useBarTextStyle()} touchStyle={styles.textButton} />
);

interface Title {
  readonly children: string;
  /** Shows the title to screen readers only. */
  readonly isVisuallyHidden?: boolean;
}
export const NavBarTitle = ({ children: title, isVisuallyHidden }: Title) => {
  const color = useBarTextStyle();
  const id = useScreenTitle(title);
  return (
    <View style={NavBarStyle.titleBox}>
      {title !== '' && (
        <Text role="heading" id={id} aria-label={title} numberOfLines={1} style={[NavBarStyle.titleText, color]}>
          {!isVisuallyHidden && title}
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
    zIndex: 1, // the offline message may extend below the bar, over the screen
    backgroundColor: Colors.yellow,
  },
  connected: { backgroundColor: Colors.green },
  icon: { fontSize: FontSize.size24 },
  textButton: { height: barHeight },
});
