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
  /** Opens what the value refers to, such as a contact. */
  readonly onPress?: (() => Action) | undefined;
  readonly children: ReactNode;
}

export const DetailRowStyle = StyleSheet.create({
  row: {
    flexDirection: 'row',
    gap: Dimensions.space8,
    padding: Dimensions.space16,
    borderBottomWidth: Dimensions.space1,
    borderBottomColor: Colors.grayLight,
  },
  label: { maxWidth: '50%', color: Colors.black, fontSize: FontSize.size16 },
  text: { color: Colors.black, fontSize: FontSize.size16, textAlign: 'right' },
  value: { flex: 1 },
});

/** A label and a value among the details of a task or an e-mail. */
export const DetailRow = ({ label, color = Colors.black, onPress, children }: Props) => {
  const texts = (
    <>
      <Text style={DetailRowStyle.label}>{label}</Text>
      <Text {...(onPress && { numberOfLines: 1 })} style={[DetailRowStyle.text, DetailRowStyle.value, { color }]}>
        {children}
      </Text>
    </>
  );
  return onPress ? (
    <TouchableOpacity onPress={onPress} style={DetailRowStyle.row}>
      {texts}
    </TouchableOpacity>
  ) : (
    <View style={DetailRowStyle.row}>{texts}</View>
  );
};
