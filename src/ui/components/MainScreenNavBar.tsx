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

const height = isAndroid ? 48 : 64;

/** For what screens put into the bar. */
export const NavBarStyle = StyleSheet.create({
  iconBox: { width: height, height },
  iconText: { color: Colors.white, fontSize: FontSize.size24 },
  titleBox: { height, flex: 1, flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between' },
  titleText: { color: Colors.white, fontWeight: 'bold', fontSize: FontSize.size16, flexShrink: 1 },
  textButtonBox: { height },
  textButtonText: { color: Colors.white },
});

interface Props {
  /** The first button: back to the screen before, or to the menu. */
  readonly leading: 'back' | 'menu';
  readonly children?: ReactNode;
}

/** The bar above every screen. It is yellow while the app is not connected. */
export const MainScreenNavBar = ({ leading, children }: Props) => {
  const { navigator } = useContext(RuntimeContext);
  const connected = useSessionState(({ connectionId }) => connectionId !== undefined);
  const button = {
    back: { name: Labels.iconButtons.back, glyph: Icons.back, press: navigator.popOrExit },
    menu: { name: Labels.iconButtons.menu, glyph: Icons.menu, press: navigator.openDrawer },
  }[leading];
  return (
    <View role="banner" style={[styles.bar, connected && styles.connected]}>
      <TouchableIcon
        aria-label={button.name}
        glyph={button.glyph}
        iconStyle={NavBarStyle.iconText}
        boxStyle={NavBarStyle.iconBox}
        signal={() => button.press}
      />
      {children}
    </View>
  );
};

export const NavBarTitle = ({ children: title }: { readonly children: string }) => (
  <View style={NavBarStyle.titleBox}>
    <Text role="heading" numberOfLines={1} style={NavBarStyle.titleText}>
      {title}
    </Text>
  </View>
);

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
        <Icon glyph={Icons.notifications} style={NavBarStyle.iconText} />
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
