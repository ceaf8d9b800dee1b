import type { ReactNode } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { Colors } from '../src/ui/style/Colors';

/** Shows each view below its name. */
export const NamedViews = ({ views }: { readonly views: Readonly<Record<string, ReactNode>> }) =>
  Object.entries(views).map(([name, view]) => (
    <View key={name} style={styles.part}>
      <Text role="heading" style={styles.heading}>
        {name}
      </Text>
      {view}
    </View>
  ));

const styles = StyleSheet.create({
  part: { paddingVertical: 12, gap: 8 },
  heading: { fontWeight: 'bold', color: Colors.grayDark },
});
