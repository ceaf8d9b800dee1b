import { type StyleProp, StyleSheet, type TextStyle, View, type ViewStyle } from 'react-native';
import { PropsAndSignal } from '../framework/kinds';
import { TouchableOpacity } from '../native/TouchableOpacity';
import { Container } from '../style/Container';
import { Dimensions } from '../style/Dimensions';
import { FontSize } from '../style/FontSize';
import type { Icons } from '../style/Icons';
import { Icon } from './Icon';

export interface TouchableIcon {
  readonly 'aria-label': string;
  readonly glyph: Icons;
  readonly iconStyle?: StyleProp<TextStyle>;
  readonly boxStyle?: StyleProp<ViewStyle>;
  readonly enabled?: boolean;
  /** Hides a disabled icon, but keeps its space free. */
  readonly hideWhenDisabled?: boolean;
  /** Ignores presses while the action of the previous press is running. For buttons that send a request. */
  readonly ignoreWhileBusy?: boolean;
}
interface TouchableIconPressed {
  readonly __tpe: 'TouchableIconPressed';
}

export const TouchableIcon = PropsAndSignal<TouchableIcon, TouchableIconPressed>()({
  displayName: 'TouchableIcon',
  render: ({ props, send }) => {
    const { glyph, iconStyle, boxStyle, enabled = true, hideWhenDisabled = true, ignoreWhileBusy = false } = props;
    const icon = <Icon glyph={glyph} style={[styles.icon, iconStyle]} />;
    const box = [Container.centered, styles.box, boxStyle];
    return enabled ? (
      <TouchableOpacity
        aria-label={props['aria-label']}
        ignoreWhileBusy={ignoreWhileBusy}
        onPress={() => send({ __tpe: 'TouchableIconPressed' })}
        style={box}
      >
        {icon}
      </TouchableOpacity>
    ) : (
      <View style={box}>{hideWhenDisabled ? null : icon}</View>
    );
  },
});

const styles = StyleSheet.create({
  icon: { fontSize: FontSize.size24 },
  box: { width: Dimensions.minTouchSize, height: Dimensions.minTouchSize },
});
