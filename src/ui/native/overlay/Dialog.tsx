import type { ReactNode } from 'react';
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import type { Action } from '../../framework/component';
import { Colors } from '../../style/Colors';
import { Dimensions } from '../../style/Dimensions';
import { Backdrop } from './Backdrop';
import { Modal } from './Modal';

interface Props {
  readonly 'aria-label': string;
  readonly visible?: boolean;
  /** Called for the back button, Escape, and a press outside the box. */
  readonly onRequestClose: () => Action;
  readonly style?: StyleProp<ViewStyle>;
  readonly children: ReactNode;
}

/** A box in the middle of the screen, above all other content. */
export const Dialog = ({ style, children, ...props }: Props) => (
  <Modal {...props}>
    <View style={styles.screen}>
      <Backdrop onPress={props.onRequestClose} />
      <View style={[styles.box, style]}>{children}</View>
    </View>
  </Modal>
);

const styles = StyleSheet.create({
  screen: { flex: 1, justifyContent: 'center', padding: Dimensions.space48, backgroundColor: Colors.backdrop },
  box: { alignSelf: 'center', width: '100%', maxWidth: 400, flexShrink: 1, backgroundColor: Colors.white },
});
