import type { ReactNode } from 'react';
import { type StyleProp, StyleSheet, Text, View, type ViewStyle } from 'react-native';
import { PropsAndSignal } from '../framework/kinds';
import { TouchableOpacity } from '../native/TouchableOpacity';
import { Colors } from '../style/Colors';
import { Container } from '../style/Container';
import { Dimensions } from '../style/Dimensions';
import { FontSize } from '../style/FontSize';
import { Icons } from '../style/Icons';
import { Icon } from './Icon';

export interface FixedHeightContainer {
  readonly text?: string;
  readonly subtitle?: string | undefined;
  /** Wraps long text instead of cutting it off. Defaults to true for checkboxes and radio buttons. */
  readonly wrapsText?: boolean;
  readonly extraStyle?: StyleProp<ViewStyle>;
  readonly pressable?: boolean;
  /** Ignores presses while the action of the previous press is running. For rows that send a request. */
  readonly ignoreWhileBusy?: boolean;
  /** If set, the row is a checkbox: checked if true, unchecked if false. */
  readonly checked?: boolean;
  /** Makes the row a radio button instead of a checkbox, for a list in which only one row can be checked. */
  readonly role?: 'radio';
  readonly rightIcon?: Icons | undefined;
  readonly rightIconColour?: string;
  /** Content before the text, or instead of the text. */
  readonly children?: ReactNode;
}
interface FHCPressed {
  readonly __tpe: 'FHCPressed';
}

const oneLine = { numberOfLines: 1, ellipsizeMode: 'head' } as const;

/** A row in a list of settings, options or details. Despite the name, the row grows with its text. */
export const FixedHeightContainer = PropsAndSignal<FixedHeightContainer, FHCPressed>()({
  displayName: 'FixedHeightContainer',
  render: ({ props, send }) => {
    const {
      text,
      subtitle,
      extraStyle,
      pressable = true,
      ignoreWhileBusy = false,
      checked,
      wrapsText = checked !== undefined,
      rightIconColour = Colors.gray,
      children,
    } = props;
    const rightIcon = props.rightIcon ?? (checked ? Icons.check : undefined);
    const style = [Container.row, styles.row, extraStyle];
    const choice = checked !== undefined && {
      role: props.role ?? ('checkbox' as const),
      'aria-checked': checked,
      'aria-disabled': !pressable,
    };
    const content = (
      <>
        {children}
        {text !== undefined && (
          <View style={styles.middle}>
            <Text {...(!wrapsText && oneLine)} style={styles.text}>
              {text}
            </Text>
            {subtitle !== undefined && (
              <Text {...oneLine} style={styles.subtitle}>
                {subtitle}
              </Text>
            )}
          </View>
        )}
        {rightIcon && <Icon glyph={rightIcon} style={[styles.icon, { color: rightIconColour }]} />}
      </>
    );
    if (!pressable) {
      return (
        <View {...choice} style={style}>
          {content}
        </View>
      );
    }
    return (
      <TouchableOpacity
        {...choice}
        ignoreWhileBusy={ignoreWhileBusy}
        onPress={() => send({ __tpe: 'FHCPressed' })}
        style={style}
      >
        {content}
      </TouchableOpacity>
    );
  },
});

const styles = StyleSheet.create({
  row: {
    minHeight: Dimensions.space48,
    alignSelf: 'stretch',
    backgroundColor: Colors.white,
    borderBottomWidth: Dimensions.space1,
    borderBottomColor: Colors.grayUltraLight,
    paddingHorizontal: Dimensions.standard,
    paddingVertical: Dimensions.space4,
  },
  middle: { flex: 1 },
  text: { color: Colors.grayBlack },
  subtitle: { color: Colors.grayDark, fontSize: FontSize.size13 },
  icon: { fontSize: FontSize.size24, marginLeft: Dimensions.space8 },
});
