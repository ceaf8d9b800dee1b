import { createContext, useContext } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { Effect } from '../../../effect';
import type { Action } from '../../framework/component';
import { useSessionState } from '../../framework/useSessionState';
import { Labels } from '../../labels/Labels';
import { Colors } from '../../style/Colors';
import { Container } from '../../style/Container';
import { Dimensions } from '../../style/Dimensions';
import { FontSize } from '../../style/FontSize';
import { TouchableText } from '../TouchableText';

/** Signs out and opens the login screen. Used when the password is no longer accepted. Set by the main screen. */
export const LogInAgainContext = createContext<Action>(Effect.void);

/**
 * Explains in the navigation bar why the app is not connected. While offline, a line of text covers the lower edge of
 * the bar, so that the screen does not move. If the user has to log in again, a message and a login button replace the
 * title and the buttons after it.
 */
export const ConnectionStatus = ({ titleStart }: { readonly titleStart: number }) => {
  const problem = useSessionState(({ connectionProblem }) => connectionProblem);
  const logIn = useContext(LogInAgainContext);
  return (
    <View role="status" aria-live="polite" style={problem && [Container.row, styles[problem]]}>
      {problem === 'Offline' && <View style={[styles.indent, { width: titleStart }]} />}
      {problem && (
        // With a large font size, the text is cut off instead of covering more of the screen.
        <Text numberOfLines={problem === 'Offline' ? 1 : 2} style={styles.text}>
          {Labels.connection[problem]}
        </Text>
      )}
      {problem === 'LoginRefused' && (
        <TouchableText text={Labels.login.logIn} textStyle={styles.logIn} signal={() => logIn} />
      )}
    </View>
  );
};

const styles = StyleSheet.create({
  Offline: {
    position: 'absolute',
    top: '50%',
    left: 0,
    right: 0,
    marginTop: FontSize.size24 / 2, // starts below the bar's icons
    paddingRight: Dimensions.standard,
    pointerEvents: 'none',
    backgroundColor: Colors.yellow,
  },
  // Aligns the text with the bar's title, but shrinks if the text needs the space.
  indent: { flexShrink: 1000, minWidth: Dimensions.standard },
  LoginRefused: { flex: 1, justifyContent: 'space-between' },
  text: { flexShrink: 1, color: Colors.grayBlack, fontSize: FontSize.size13, lineHeight: 16 },
  logIn: { color: Colors.grayBlack, fontWeight: 'bold' },
});
