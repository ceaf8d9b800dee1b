import { createContext, type ReactNode, useContext } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { Effect } from '../../effect';
import { isAndroid } from '../../platform/Platform';
import { badgeCount } from '../../session/MainScreenStateSyntax';
import { type Action, RuntimeContext } from '../framework/component';
import { useSessionState } from '../framework/useSessionState';
import { Labels } from '../labels/Labels';
import { TouchableOpacity } from '../native/TouchableOpacity';
import { Colors } from '../style/Colors';
import { Container } from '../style/Container';
import { Dimensions } from '../style/Dimensions';
import { FontSize } from '../style/FontSize';
import { Icons } from '../style/Icons';
import { Icon } from './Icon';
import { TouchableIcon } from './TouchableIcon';
import { TouchableText } from './TouchableText';

const height = isAndroid ? Dimensions.space48 : 64;

/** For what screens put into the bar. */
export const NavBarStyle = StyleSheet.create({
  iconBox: { width: height, height },
  titleBox: { height, flex: 1, flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between' },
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

/** What the user can do when the service does not know them any more. The main screen provides it. */
export const LogInAgain = createContext<Action>(Effect.void);

/** Says in words what the yellow bar means. */
const ConnectionLine = () => {
  const problem = useSessionState(({ connectionProblem }) => connectionProblem);
  const logIn = useContext(LogInAgain);
  return (
    <View role="status" aria-live="polite" style={problem && styles.line}>
      {problem && <Text style={styles.lineText}>{Labels.connection[problem]}</Text>}
      {problem === 'LoginRefused' && (
        <TouchableText text={Labels.login.logIn} textStyle={styles.logIn} signal={() => logIn} />
      )}
    </View>
  );
};

/** The bar above every screen. It is yellow while the app is not connected. */
export const MainScreenNavBar = ({ leading, children }: Props) => {
  const { navigator } = useContext(RuntimeContext);
  const connected = useSessionState(({ connectionId }) => connectionId !== undefined);
  const button = {
    back: { name: Labels.iconButtons.back, glyph: Icons.back, press: navigator.popOrExit },
    menu: { name: Labels.iconButtons.menu, glyph: Icons.menu, press: navigator.openDrawer },
  }[leading];
  const color = connected ? Colors.white : Colors.grayBlack;
  return (
    <>
      <View role="banner" style={[styles.bar, connected && styles.connected]}>
        <TouchableIcon
          aria-label={button.name}
          glyph={button.glyph}
          iconStyle={{ color }}
          boxStyle={NavBarStyle.iconBox}
          signal={() => button.press}
        />
        <BarColor value={color}>{children}</BarColor>
      </View>
      <ConnectionLine />
    </>
  );
};

/** An icon that is pressed with what it stands in. */
export const NavBarIcon = ({ glyph }: { readonly glyph: Icons }) => (
  <Icon glyph={glyph} style={[styles.icon, useBarColor()]} />
);

export const NavBarTextButton = (props: { readonly text: string; readonly signal: () => Action }) => (
  <TouchableText {...props} textStyle={useBarColor()} touchStyle={styles.textButton} />
);

export const NavBarTitle = ({ children: title }: { readonly children: string }) => {
  const color = useBarColor();
  return (
    <View style={NavBarStyle.titleBox}>
      {title !== '' && (
        <Text role="heading" numberOfLines={1} style={[NavBarStyle.titleText, color]}>
          {title}
        </Text>
      )}
    </View>
  );
};

/** What the counter button does. The main screen provides it, since the right drawer is its own. */
export const OpenRightDrawer = createContext<Action>(Effect.void);

/** Counts what waits in the right drawer, and opens it. */
export const CounterDrawerButton = () => {
  const open = useContext(OpenRightDrawer);
  const count = useSessionState(badgeCount);
  return (
    <TouchableOpacity
      aria-label={count > 0 ? `${Labels.iconButtons.notifications}: ${count}` : Labels.iconButtons.notifications}
      onPress={() => open}
      style={styles.counter}
    >
      <View style={[Container.centered, NavBarStyle.iconBox, styles.counterIcon]}>
        <NavBarIcon glyph={Icons.notifications} />
      </View>
      {count > 0 && (
        <View style={[Container.centered, styles.badge]}>
          <Text style={styles.count}>{count}</Text>
        </View>
      )}
    </TouchableOpacity>
  );
};

const styles = StyleSheet.create({
  bar: {
    height,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: Colors.yellow,
  },
  connected: { backgroundColor: Colors.green },
  icon: { fontSize: FontSize.size24 },
  textButton: { height },
  line: {
    flexDirection: 'row',
    alignItems: 'center',
    minHeight: Dimensions.space32,
    paddingLeft: Dimensions.standard,
    backgroundColor: Colors.yellow,
  },
  lineText: { flex: 1, paddingVertical: Dimensions.space4, color: Colors.grayBlack, fontSize: FontSize.size14 },
  logIn: { color: Colors.grayBlack, fontWeight: 'bold' },
  // As wide as its icon, or as a long number beside the middle of it.
  counter: { height, minWidth: height, paddingLeft: height / 2, alignItems: 'flex-start' },
  counterIcon: { position: 'absolute', left: 0 },
  badge: {
    minHeight: 20,
    minWidth: 20,
    marginTop: height / 2 - 20,
    paddingHorizontal: Dimensions.space4,
    borderRadius: Dimensions.space4,
    backgroundColor: Colors.red,
  },
  count: { color: Colors.white, fontSize: FontSize.size12, fontWeight: 'bold' },
});
