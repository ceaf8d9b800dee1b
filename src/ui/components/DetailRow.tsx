import type { ReactNode } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import type { Action } from '../framework/component';
import { TouchableOpacity } from '../native/TouchableOpacity';
import { Colors } from '../style/Colors';
import { Dimensions } from '../style/Dimensions';
import { FontSize } from '../style/FontSize';

interface Props {
  readonly label: string;
  readonly color?: string;
  /** Leads to what the text names. */
  readonly press?: (() => Action) | undefined;
  /** A text, in which parts can be links. */
  readonly children: ReactNode;
}

/** One thing that is known of a task or an e-mail, with its name in front. */
export const DetailRow = ({ label, color = Colors.black, press, children }: Props) => {
  const texts = (
    <>
      <Text style={styles.label}>{label}</Text>
      <Text {...(press && { numberOfLines: 1 })} style={[styles.value, { color }]}>
        {children}
      </Text>
    </>
  );
  return press ? (
    <TouchableOpacity onPress={press} style={styles.row}>
      {texts}
    </TouchableOpacity>
  ) : (
    <View style={styles.row}>{texts}</View>
  );
};

const styles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    gap: Dimensions.space8,
    padding: Dimensions.space16,
    borderBottomWidth: Dimensions.space1,
    borderBottomColor: Colors.grayLight,
  },
  label: { maxWidth: '50%', color: Colors.black, fontSize: FontSize.size16 },
  value: { flex: 1, fontSize: FontSize.size16, textAlign: 'right' },
});
