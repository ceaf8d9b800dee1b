import { StyleSheet, View } from 'react-native';
import { isAndroid, isBrowser } from '../../../platform/Platform';
import type { Action } from '../../framework/component';
import { Labels } from '../../labels/Labels';
import { TouchableWithoutFeedback } from '../TouchableWithoutFeedback';
import { withActions } from '../withActions';

const VoiceOverButton = withActions(View, 'onAccessibilityTap');

/**
 * Closes a dialog, menu or drawer when the area behind it is pressed. Not focusable: keyboard users press Escape. Phones
 * hide it from screen readers, which would otherwise begin with this area instead of the content above it.
 */
export const Backdrop = ({ onPress }: { readonly onPress: () => Action }) => (
  <>
    <TouchableWithoutFeedback accessible={false} focusable={false} onPress={onPress}>
      <View
        role="button"
        aria-label={Labels.iconButtons.close}
        aria-hidden={!isBrowser}
        tabIndex={-1}
        style={StyleSheet.absoluteFill}
      />
    </TouchableWithoutFeedback>
    {/* iPhones have no back button. VoiceOver reads this button last, because it is at the bottom of the screen. */}
    {!isAndroid && !isBrowser && (
      <VoiceOverButton
        accessible
        role="button"
        aria-label={Labels.iconButtons.close}
        onAccessibilityTap={onPress}
        style={styles.bottomLine}
      />
    )}
  </>
);

const styles = StyleSheet.create({ bottomLine: { position: 'absolute', bottom: 0, left: 0, right: 0, height: 1 } });
