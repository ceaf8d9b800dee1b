import { useEffect, useRef } from 'react';
import { ScrollView, StyleSheet, Text } from 'react-native';
import { run } from '../../core/work';
import type { Action } from '../framework/component';
import { useSessionState } from '../framework/useSessionState';
import { Colors } from '../style/Colors';
import { Container } from '../style/Container';
import { Dimensions } from '../style/Dimensions';
import { FontSize } from '../style/FontSize';
import { Button } from './Button';
import { useLatest } from './useLatest';

export interface ListFace {
  readonly text: string;
  /** It stands on a dark panel. */
  readonly dark?: boolean | undefined;
  /** What leads on from there. */
  readonly next?: { readonly title: string; readonly press: () => Action } | undefined;
  /** The next connection also leads on. */
  readonly waits?: true;
  /** Its owner says the text. */
  readonly isSaid?: boolean;
}

const NextConnection = ({ press }: Pick<NonNullable<ListFace['next']>, 'press'>) => {
  const connection = useSessionState(({ connectionId }) => connectionId);
  const before = useRef(connection);
  const latest = useLatest(press);
  useEffect(() => {
    if (!connection || connection === before.current) return;
    before.current = connection;
    run(latest.current(), 'Failed to try again');
  }, [connection, latest]);
  return null;
};

/** Stands in place of rows, and says why there are none. */
export const ListFace = ({ text, dark, next, waits, isSaid = false }: ListFace) => (
  <ScrollView
    role={isSaid ? 'group' : 'status'}
    style={Container.fill}
    contentContainerStyle={[Container.centered, styles.face]}
  >
    <Text style={[styles.text, dark && styles.light]}>{text}</Text>
    {next && <Button title={next.title} onPress={next.press} />}
    {next && waits && <NextConnection press={next.press} />}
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
