import { type ComponentPropsWithRef, type ReactNode, useState } from 'react';
import { ScrollView, StyleSheet, View } from 'react-native';
import { Container } from '../style/Container';
import { Dimensions } from '../style/Dimensions';

interface Props extends ComponentPropsWithRef<typeof ScrollView> {
  /** Stands below the fields. Where there is little room, as above a keyboard, it scrolls with them. */
  readonly footer?: ReactNode;
}

/** With less, a footer would leave hardly a field to be seen. */
const roomForFooter = 240;

/** The fields of a form. A press on one counts at once while the keyboard is open, and moving them hides it. */
export const FormScroll = ({ footer, contentContainerStyle, children, ...props }: Props) => {
  const [isLow, setLow] = useState(false);
  return (
    <View style={Container.fill} onLayout={({ nativeEvent }) => setLow(nativeEvent.layout.height < roomForFooter)}>
      <ScrollView
        keyboardShouldPersistTaps="handled"
        keyboardDismissMode="interactive"
        style={Container.fill}
        contentContainerStyle={styles.all}
        {...props}
      >
        <View style={[styles.content, contentContainerStyle]}>{children}</View>
        {isLow && footer}
      </ScrollView>
      {!isLow && footer}
    </View>
  );
};

const styles = StyleSheet.create({
  all: { flexGrow: 1 },
  content: { flexGrow: 1, padding: Dimensions.standard },
});
