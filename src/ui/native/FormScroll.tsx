import type { ComponentPropsWithRef } from 'react';
import { ScrollView, StyleSheet } from 'react-native';
import { Container } from '../style/Container';
import { Dimensions } from '../style/Dimensions';

/** The fields of a form. A press on one counts at once while the keyboard is open, and moving them hides it. */
export const FormScroll = ({ contentContainerStyle, ...props }: ComponentPropsWithRef<typeof ScrollView>) => (
  <ScrollView
    keyboardShouldPersistTaps="handled"
    keyboardDismissMode="interactive"
    style={Container.fill}
    contentContainerStyle={[styles.content, contentContainerStyle]}
    {...props}
  />
);

const styles = StyleSheet.create({ content: { padding: Dimensions.standard } });
