import { type ComponentPropsWithRef, type ReactNode, useState } from 'react';
import { ScrollView, StyleSheet, View } from 'react-native';
import { Container } from '../style/Container';
import { Dimensions } from '../style/Dimensions';

interface Props extends ComponentPropsWithRef<typeof ScrollView> {
  /** Stays at the bottom while the fields scroll. Scrolls with the fields if an open keyboard leaves little room. */
  readonly footer?: ReactNode;
}

/** Below this height, the footer scrolls with the fields. A fixed footer would leave hardly any room for them. */
const minHeightWithFooter = 240;

/** Scrolls the fields of a form. On iOS, users can drag the keyboard away. Buttons work even while it is open. */
export const FormScroll = ({ footer, contentContainerStyle, children, ...props }: Props) => {
  const [hasLittleHeight, setHasLittleHeight] = useState(false);
  return (
    <View
      style={Container.fill}
      onLayout={({ nativeEvent }) => setHasLittleHeight(nativeEvent.layout.height < minHeightWithFooter)}
    >
      <ScrollView
        keyboardShouldPersistTaps="handled"
        keyboardDismissMode="interactive"
        style={Container.fill}
        contentContainerStyle={styles.all}
        {...props}
      >
        <View style={[styles.content, contentContainerStyle]}>{children}</View>
        {hasLittleHeight && footer}
      </ScrollView>
      {!hasLittleHeight && footer}
    </View>
  );
};

const styles = StyleSheet.create({
  all: { flexGrow: 1 },
  content: { flexGrow: 1, padding: Dimensions.standard },
});
