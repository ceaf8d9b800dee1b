import { createContext, useContext } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { Effect } from '../../effect';
import type { Action } from '../framework/component';
import { useSessionState } from '../framework/useSessionState';
import { Labels } from '../labels/Labels';
import { Colors } from '../style/Colors';
import { Container } from '../style/Container';
import { Dimensions } from '../style/Dimensions';
import { FontSize } from '../style/FontSize';
import { TouchableText } from './TouchableText';

/** What the user can do when the service does not know them any more. The main screen provides it. */
export const LogInAgain = createContext<Action>(Effect.void);

/**
 * Says in words what the yellow bar means. It stands at the foot of the bar, so that nothing below moves when it comes
 * and goes. Where only a new login helps, it takes the place of the bar's other content.
 */
export const ConnectionLine = ({ titleStart }: { readonly titleStart: number }) => {
  const problem = useSessionState(({ connectionProblem }) => connectionProblem);
  const logIn = useContext(LogInAgain);
  return (
    <View role="status" aria-live="polite" style={problem && [Container.row, styles[problem]]}>
      {problem === 'Offline' && <View style={[styles.indent, { width: titleStart }]} />}
      {problem && (
        // A large text is cut rather than more of the screen covered.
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
    marginTop: FontSize.size24 / 2, // below the icons
    paddingRight: Dimensions.standard,
    pointerEvents: 'none',
    backgroundColor: Colors.yellow,
  },
  // It begins below the bar's title, unless it needs the room before that.
  indent: { flexShrink: 1000, minWidth: Dimensions.standard },
  LoginRefused: { flex: 1, justifyContent: 'space-between' },
  text: { flexShrink: 1, color: Colors.grayBlack, fontSize: FontSize.size13, lineHeight: 16 },
  logIn: { color: Colors.grayBlack, fontWeight: 'bold' },
});
