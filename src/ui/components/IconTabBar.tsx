import { Fragment } from 'react';
import { StyleSheet, View } from 'react-native';
import { PropsAndSignal } from '../framework/kinds';
import { TouchableOpacity } from '../native/TouchableOpacity';
import { Colors } from '../style/Colors';
import { Container } from '../style/Container';
import { Dimensions } from '../style/Dimensions';
import { FontSize } from '../style/FontSize';
import type { Icons } from '../style/Icons';
import { Icon } from './Icon';
import { tabStyle } from './tabStyle';

interface IconTab {
  readonly icon: Icons;
  /** The tab's name for screen readers. */
  readonly label: string;
  readonly disabled?: boolean;
}
export interface IconTabBar {
  readonly tabs: readonly IconTab[];
  /** The index of the selected tab, not counting disabled tabs. */
  readonly selectedIndex: number;
}

/** The tab bar of a screen. Sends the index of the pressed tab, not counting disabled tabs. */
export const IconTabBar = PropsAndSignal<IconTabBar, number>()({
  displayName: 'IconTabBar',
  render: ({ props: { tabs, selectedIndex }, send }) => {
    const enabled = tabs.filter(({ disabled }) => !disabled);
    return (
      <View role="tablist" style={styles.bar}>
        {tabs.map((tab) => {
          const { icon, label, disabled = false } = tab;
          const index = enabled.indexOf(tab);
          const selected = !disabled && index === selectedIndex;
          const color = selected ? Colors.green : Colors.grayMedium;
          return (
            <Fragment key={icon}>
              {index !== 0 && (
                <View style={styles.divider}>
                  <View style={styles.line} />
                </View>
              )}
              <TouchableOpacity
                role="tab"
                aria-label={label}
                aria-selected={selected}
                disabled={disabled}
                onPress={() => send(index)}
                style={[Container.centered, tabStyle.tab, selected && tabStyle.selected]}
              >
                <Icon glyph={icon} style={[styles.icon, { color }]} />
              </TouchableOpacity>
            </Fragment>
          );
        })}
      </View>
    );
  },
});

const styles = StyleSheet.create({
  bar: { backgroundColor: Colors.white, alignSelf: 'stretch', height: Dimensions.space48, flexDirection: 'row' },
  icon: { fontSize: FontSize.size24 },
  divider: { justifyContent: 'center', borderBottomColor: Colors.grayLight, borderBottomWidth: Dimensions.space1 },
  line: { width: Dimensions.space1, height: Dimensions.space32, backgroundColor: Colors.grayUltraLight },
});
