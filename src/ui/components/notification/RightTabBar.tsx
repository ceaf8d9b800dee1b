import { StyleSheet, Text, View } from 'react-native';
import { PropsAndSignal } from '../../framework/kinds';
import { TouchableOpacity } from '../../native/TouchableOpacity';
import { Colors } from '../../style/Colors';
import { Container } from '../../style/Container';
import { Dimensions } from '../../style/Dimensions';
import { FontSize } from '../../style/FontSize';
import { tabStyle } from '../tabStyle';

export interface RightTabBar {
  /** `count` is the number of unread items in a tab. */
  readonly tabs: readonly (readonly [label: string, count: number])[];
  readonly selectedIndex: number;
}

/** The tab bar of the notification drawer. Sends the index of the pressed tab. */
export const RightTabBar = PropsAndSignal<RightTabBar, number>()({
  displayName: 'RightTabBar',
  render: ({ props: { tabs, selectedIndex }, send }) => (
    <View role="tablist" style={styles.bar}>
      {tabs.map(([label, count], index) => {
        const selected = index === selectedIndex;
        return (
          <TouchableOpacity
            key={label}
            role="tab"
            aria-selected={selected}
            onPress={() => send(index)}
            style={[Container.centered, tabStyle.tab, styles.tab, selected && tabStyle.selected]}
          >
            <Text style={[styles.label, selected && styles.selectedLabel]}>{label}</Text>
            {count > 0 && (
              <View style={[Container.centered, styles.badge]}>
                <Text style={styles.count}>{count}</Text>
              </View>
            )}
          </TouchableOpacity>
        );
      })}
    </View>
  ),
});

const styles = StyleSheet.create({
  bar: { backgroundColor: Colors.grayUltraDark, alignSelf: 'stretch', minHeight: 64, flexDirection: 'row' },
  tab: { flexDirection: 'row', flexWrap: 'wrap', alignContent: 'center' },
  label: { color: Colors.grayMedium, fontSize: FontSize.size20 },
  selectedLabel: { color: Colors.green },
  badge: {
    minHeight: 24,
    minWidth: 24,
    borderRadius: Dimensions.space4,
    backgroundColor: Colors.red,
    padding: Dimensions.space4,
    marginLeft: Dimensions.space8,
  },
  count: { color: Colors.white },
});
