import { StyleSheet, Text, View } from 'react-native';
import { PropsAndSignal } from '../framework/kinds';
import { TouchableOpacity } from '../native/TouchableOpacity';
import { Colors } from '../style/Colors';
import { Container } from '../style/Container';
import { Dimensions } from '../style/Dimensions';
import { FontSize } from '../style/FontSize';
import type { Icons } from '../style/Icons';
import { Icon } from './Icon';

export type ActionBarButtonType = 'Press' | 'ToggleOn' | 'ToggleOff' | 'Disabled';
export const ActionBarButtonType = {
  toggle: (on: boolean): ActionBarButtonType => (on ? 'ToggleOn' : 'ToggleOff'),
  pressOrDisabled: (enabled: boolean): ActionBarButtonType => (enabled ? 'Press' : 'Disabled'),
} as const;

export type ActionBarButton =
  | {
      readonly type: ActionBarButtonType;
      /** The button's text, or the name of its icon for screen readers. */
      readonly label: string;
      readonly icon?: Icons;
      /** Shows a green dot on the button while the filter named in `label` is active. */
      readonly hasDot?: boolean;
    }
  /** Leaves a gap as wide as a button. */
  | { readonly type: 'Empty' };

export interface ActionBar {
  readonly buttons: readonly ActionBarButton[];
}
interface ActionBarEvent {
  /** The index of the pressed button in `buttons`, which includes gaps and disabled buttons. */
  readonly index: number;
}

const colours = {
  Press: Colors.grayBlack,
  ToggleOn: Colors.yellow,
  ToggleOff: Colors.grayBlack,
  Disabled: Colors.grayBlack,
};
const toggles = {
  ToggleOn: { role: 'switch', 'aria-checked': true },
  ToggleOff: { role: 'switch', 'aria-checked': false },
} as const;

/** The toolbar at the bottom of a screen. */
export const ActionBar = PropsAndSignal<ActionBar, ActionBarEvent>()({
  displayName: 'ActionBar',
  render: ({ props: { buttons }, send }) => (
    <View role="toolbar" style={[styles.bar, buttons.length > 1 && styles.spread]}>
      {buttons.map((button, index) => {
        const key = `${index}`;
        if (button.type === 'Empty') return <View key={key} style={styles.button} />;
        const { type, label, icon, hasDot = false } = button;
        const color = colours[type];
        return (
          <TouchableOpacity
            key={key}
            aria-label={label}
            {...(type in toggles && toggles[type as keyof typeof toggles])}
            disabled={type === 'Disabled'}
            ignoreWhileBusy
            onPress={() => send({ index })}
            style={[Container.centered, styles.button, type === 'ToggleOn' && styles.on]}
          >
            {icon ? (
              <Icon glyph={icon} style={[styles.icon, { color }]} />
            ) : (
              <Text style={[styles.text, { color }]}>{label}</Text>
            )}
            {hasDot && <View style={styles.mark} />}
          </TouchableOpacity>
        );
      })}
    </View>
  ),
});

const styles = StyleSheet.create({
  bar: {
    minHeight: Dimensions.space48,
    alignSelf: 'stretch',
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: Colors.grayUltraLight,
    borderTopColor: Colors.gray,
    borderTopWidth: Dimensions.space1,
  },
  spread: { justifyContent: 'space-between' },
  button: { minHeight: Dimensions.space48, minWidth: Dimensions.space48, padding: Dimensions.space8 },
  // Takes up as much space as `button`, so that toggling does not move the other buttons.
  on: {
    minHeight: Dimensions.minTouchSize,
    minWidth: Dimensions.minTouchSize,
    margin: Dimensions.space2,
    padding: 6,
    borderRadius: Dimensions.space4,
    backgroundColor: Colors.grayUltraDark,
  },
  icon: { fontSize: FontSize.size24 },
  text: { fontSize: FontSize.size16, textAlign: 'center' },
  mark: {
    position: 'absolute',
    top: Dimensions.space8,
    right: Dimensions.space8,
    width: 10,
    height: 10,
    borderRadius: 5,
    backgroundColor: Colors.green,
  },
});
