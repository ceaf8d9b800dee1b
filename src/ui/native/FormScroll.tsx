import { type ComponentPropsWithRef, type ReactNode, useState } from 'react';
import { ScrollView, StyleSheet, View } from 'react-native';
import { Container } from '../style/Container';
import { Dimensions } from '../style/Dimensions';

interface Props extends ComponentPropsWithRef<typeof ScrollView> {
  /** Stays below the fields. If there is little room, such as above a keyboard, it scrolls with them. */
  readonly footer?: ReactNode;
}

/** Minimum height for a fixed footer. With less, hardly any field would be visible. */
const minHeightWithFooter = 240;

/** Scrolls the fields of a form. While the keyboard is open, scrolling hides it, and pressing a field works at once. */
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
