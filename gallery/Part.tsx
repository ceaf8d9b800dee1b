import type { ReactNode } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { Colors } from '../src/ui/style/Colors';

/** One view under its name. */
export const Part = ({ name, children }: { readonly name: string; readonly children: ReactNode }) => (
  <View style={styles.part}>
    <Text role="heading" style={styles.heading}>
      {name}
    </Text>
    {children}
  </View>
);

const styles = StyleSheet.create({
  part: { paddingVertical: 12, gap: 8 },
  heading: { fontWeight: 'bold', color: Colors.grayDark },
});
