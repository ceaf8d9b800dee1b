import type { ReactNode } from 'react';
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import { isAndroid } from '../../platform/Platform';
import { Colors } from '../style/Colors';
import { Dimensions } from '../style/Dimensions';
import { BelowNotice } from './NoticeArea';

interface Props {
  readonly style?: StyleProp<ViewStyle>;
  readonly children: ReactNode;
}

/** The container for buttons below the scrolling part of a screen. Notices appear directly above the buttons. */
export const Footer = ({ style, children }: Props) => (
  <BelowNotice>
    <View style={[styles.footer, style]}>{children}</View>
  </BelowNotice>
);

const styles = StyleSheet.create({
  footer: {
    gap: Dimensions.space8,
    padding: Dimensions.standard,
    borderTopWidth: isAndroid ? 0 : Dimensions.space1,
    borderTopColor: Colors.gray,
  },
});
