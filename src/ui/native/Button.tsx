import type { ComponentProps } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { Colors } from '../style/Colors';
import { Dimensions } from '../style/Dimensions';
import { FontSize } from '../style/FontSize';
import { QvLoader } from './QvLoader';
import { TouchableOpacity } from './TouchableOpacity';

type Props = Pick<ComponentProps<typeof TouchableOpacity>, 'onPress' | 'disabled'> & {
  readonly title: string;
  readonly color?: string;
};

/** A filled button with a title. Ignores presses while the action of the last press is still running. */
export const Button = ({ title, color = Colors.green, ...props }: Props) => (
  <TouchableOpacity {...props} ignoreWhileBusy style={[styles.button, { backgroundColor: color }]}>
    {(busy) => (
      <View>
        <Text style={styles.title}>{title}</Text>
        {busy && (
          <View style={styles.loader}>
            <QvLoader {...QvLoader.tiny} />
          </View>
        )}
      </View>
    )}
  </TouchableOpacity>
);

const styles = StyleSheet.create({
  button: {
    minHeight: Dimensions.space48,
    paddingVertical: Dimensions.space8,
    paddingHorizontal: Dimensions.space32, // leaves room for the loader
    borderRadius: Dimensions.space4,
    alignItems: 'center',
    justifyContent: 'center',
  },
  title: { color: Colors.white, fontSize: FontSize.size16, fontWeight: '600', textAlign: 'center' },
  loader: {
    position: 'absolute',
    // To the right of the title. On phones, `left: '100%'` would mean the width of the button, not that of the title.
    right: -Dimensions.space32,
    width: Dimensions.space32,
    top: 0,
    bottom: 0,
    justifyContent: 'center',
  },
});
