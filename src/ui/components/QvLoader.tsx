import { StyleSheet, View } from 'react-native';
import { Pure } from '../framework/kinds';
import { Labels } from '../labels/Labels';
import { AnimatableView } from '../native/AnimatableView';
import { Colors } from '../style/Colors';
import { Container } from '../style/Container';
import { Dimensions } from '../style/Dimensions';

export interface QvLoader {
  /** The diameter of a dot. */
  readonly size: number;
  readonly colour: string;
}

/** Three blinking dots, shown while the app waits for the server: `<QvLoader {...QvLoader.blue} />` */
export const QvLoader = Object.assign(
  Pure<QvLoader>()({
    displayName: 'QvLoader',
    render: ({ props: { size, colour } }) => {
      const disc = { width: size, height: size, borderRadius: Math.floor(size / 2), backgroundColor: colour };
      return (
        <View role="progressbar" aria-label={Labels.iconButtons.loading} style={[Container.centered, styles.row]}>
          {[0, 240, 480].map((delay) => (
            <AnimatableView key={delay} animation="fadeOut" delay={delay} style={[styles.dot, disc]} />
          ))}
        </View>
      );
    },
  }),
  {
    small: { size: 8, colour: Colors.gray },
    blue: { size: 16, colour: Colors.blue },
    white: { size: 16, colour: Colors.white },
    largeWhite: { size: 32, colour: Colors.white },
  },
);

const styles = StyleSheet.create({
  row: { flexDirection: 'row' },
  dot: { margin: Dimensions.space4 },
});
