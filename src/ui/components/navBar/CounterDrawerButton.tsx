import { useContext } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import * as MainScreenStateSyntax from '../../../session/MainScreenStateSyntax';
import { RuntimeContext } from '../../framework/component';
import { useSessionState } from '../../framework/useSessionState';
import { Labels } from '../../labels/Labels';
import { TouchableOpacity } from '../../native/TouchableOpacity';
import { Colors } from '../../style/Colors';
import { Container } from '../../style/Container';
import { Dimensions } from '../../style/Dimensions';
import { FontSize } from '../../style/FontSize';
import { Icons } from '../../style/Icons';
import { barHeight, NavBarIcon, NavBarStyle } from './MainScreenNavBar';

/** Opens the notification drawer, and shows the number of unread entries in it. */
export const CounterDrawerButton = () => {
  const { navigator } = useContext(RuntimeContext);
  const count = useSessionState(MainScreenStateSyntax.badgeCount);
  return (
    <TouchableOpacity
      aria-label={count > 0 ? `${Labels.iconButtons.notifications}: ${count}` : Labels.iconButtons.notifications}
      onPress={() => navigator.openDrawer('right')}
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
  // The badge starts at the centre of the icon, so a long number makes the button wider.
  counter: { height: barHeight, minWidth: barHeight, paddingLeft: barHeight / 2, alignItems: 'flex-start' },
  counterIcon: { position: 'absolute', left: 0 },
  badge: {
    minHeight: 20,
    minWidth: 20,
    marginTop: barHeight / 2 - 20,
    paddingHorizontal: Dimensions.space4,
    borderRadius: Dimensions.space4,
    backgroundColor: Colors.red,
  },
  count: { color: Colors.white, fontSize: FontSize.size12, fontWeight: 'bold' },
});
