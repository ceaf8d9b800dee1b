import { createContext, useContext } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { Effect } from '../../effect';
import type { Action } from '../framework/component';
import { useSessionState } from '../framework/useSessionState';
import { Labels } from '../labels/Labels';
import { Colors } from '../style/Colors';
import { Dimensions } from '../style/Dimensions';
import { FontSize } from '../style/FontSize';
import { TouchableText } from './TouchableText';

/** What the user can do when the service does not know them any more. The main screen provides it. */
export const LogInAgain = createContext<Action>(Effect.void);

/** Says in words what the yellow bar means. */
export const ConnectionLine = () => {
  const problem = useSessionState(({ connectionProblem }) => connectionProblem);
  const logIn = useContext(LogInAgain);
  return (
    <View role="status" aria-live="polite" style={problem && styles.line}>
      {problem && <Text style={styles.lineText}>{Labels.connection[problem]}</Text>}
      {problem === 'LoginRefused' && (
        <TouchableText text={Labels.login.logIn} textStyle={styles.logIn} signal={() => logIn} />
      )}
    </View>
  );
};

const styles = StyleSheet.create({
  line: {
    flexDirection: 'row',
    alignItems: 'center',
    minHeight: Dimensions.space32,
    paddingLeft: Dimensions.standard,
    backgroundColor: Colors.yellow,
  },
  lineText: { flex: 1, paddingVertical: Dimensions.space4, color: Colors.grayBlack, fontSize: FontSize.size14 },
  logIn: { color: Colors.grayBlack, fontWeight: 'bold' },
});
