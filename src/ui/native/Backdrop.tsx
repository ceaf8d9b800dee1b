import { StyleSheet, View } from 'react-native';
import type { Action } from '../framework/component';
import { Labels } from '../labels/Labels';
import { TouchableWithoutFeedback } from './TouchableWithoutFeedback';

/** Closes a dialog, menu or drawer when the area behind it is pressed. Not focusable: keyboard users press Escape. */
export const Backdrop = ({ onPress }: { readonly onPress: () => Action }) => (
  <TouchableWithoutFeedback role="button" aria-label={Labels.iconButtons.close} focusable={false} onPress={onPress}>
    <View tabIndex={-1} style={StyleSheet.absoluteFill} />
  </TouchableWithoutFeedback>
);
