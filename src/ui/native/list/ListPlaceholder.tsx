import { useEffect, useRef } from 'react';
import { ScrollView, StyleSheet, Text } from 'react-native';
import { runInBackground } from '../../../core/work';
import type { Action } from '../../framework/component';
import { useSessionState } from '../../framework/useSessionState';
import { Colors } from '../../style/Colors';
import { Container } from '../../style/Container';
import { Dimensions } from '../../style/Dimensions';
import { FontSize } from '../../style/FontSize';
import { Button } from '../Button';
import { useLatest } from '../useLatest';

/** Explains why there is no content, and can offer a button. */
export interface ListPlaceholder {
  readonly text: string;
  /** Uses a light text colour, for dark panels. */
  readonly dark?: boolean | undefined;
  /** The button below the text, such as "Try again". */
  readonly action?: { readonly title: string; readonly onPress: () => Action } | undefined;
  /** Also runs the action of the button when the app reconnects. */
  readonly retriesOnReconnect?: true;
  /** The parent announces the text to screen readers, so this component must not. */
  readonly isAnnouncedByParent?: boolean;
}

/** Runs `onPress` when the app reconnects. */
const RunOnReconnect = ({ onPress }: Pick<NonNullable<ListPlaceholder['action']>, 'onPress'>) => {
  const connection = useSessionState(({ connectionId }) => connectionId);
  const before = useRef(connection);
  const latest = useLatest(onPress);
  useEffect(() => {
    if (!connection || connection === before.current) return;
    before.current = connection;
    runInBackground(latest.current(), 'Failed to retry after a reconnect');
  }, [connection, latest]);
  return null;
};

/** Shown instead of the rows of a list or the content of a screen. */
export const ListPlaceholder = ({
  text,
  dark,
  action,
  retriesOnReconnect,
  isAnnouncedByParent = false,
}: ListPlaceholder) => (
  <ScrollView
    role={isAnnouncedByParent ? 'group' : 'status'}
    keyboardShouldPersistTaps="handled"
    style={Container.fill}
    contentContainerStyle={[Container.centered, styles.face]}
  >
    <Text style={[styles.text, dark && styles.light]}>{text}</Text>
    {action && <Button title={action.title} onPress={action.onPress} />}
    {action && retriesOnReconnect && <RunOnReconnect onPress={action.onPress} />}
  </ScrollView>
);

const styles = StyleSheet.create({
  face: {
    flexGrow: 1,
    paddingHorizontal: Dimensions.space32,
    paddingVertical: Dimensions.space8,
    gap: Dimensions.space16,
  },
  text: { color: Colors.grayDark, fontSize: FontSize.size16, textAlign: 'center' },
  light: { color: Colors.grayLight },
});
