import { StyleSheet, View } from 'react-native';
import { isAndroid } from '../../platform/Platform';
import { Pure } from '../framework/kinds';
import { Labels } from '../labels/Labels';
import { Colors } from '../style/Colors';
import { Container } from '../style/Container';
import { Dimensions } from '../style/Dimensions';
import { AnimatableView } from './AnimatableView';

export interface QvLoader {
  /** The diameter of a dot. */
  readonly size: number;
  readonly colour: string;
  /** The text for screen readers, if not "Loading". */
  readonly 'aria-label'?: string;
}

/** Three blinking dots, shown while the app waits for the server: `<QvLoader {...QvLoader.blue} />` */
export const QvLoader = Object.assign(
  Pure<QvLoader>()({
    displayName: 'QvLoader',
    render: ({ props: { size, colour, ...props } }) => {
      const margin = Math.min(size / 2, Dimensions.space4);
      const disc = { width: size, height: size, borderRadius: Math.floor(size / 2), backgroundColor: colour, margin };
      return (
        <View
          accessible={!isAndroid} // VoiceOver skips the loader otherwise. On Android, it would also take the keyboard focus.
          role="progressbar"
          aria-label={props['aria-label'] ?? Labels.iconButtons.loading}
          style={[Container.centered, styles.row]}
        >
          {[0, 240, 480].map((delay) => (
            <AnimatableView key={delay} animation="fadeOut" delay={delay} style={disc} />
          ))}
        </View>
      );
    },
  }),
  {
    tiny: { size: 4, colour: Colors.white },
    small: { size: 8, colour: Colors.gray },
    blue: { size: 16, colour: Colors.blue },
    white: { size: 16, colour: Colors.white },
    largeWhite: { size: 32, colour: Colors.white },
  },
);

const styles = StyleSheet.create({
  row: { flexDirection: 'row' },
});
