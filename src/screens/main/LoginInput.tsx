import { type ComponentProps, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { Effect } from '../../effect';
import { FieldError } from '../../ui/components/form/FieldError';
import { TextInput } from '../../ui/native/typing/TextInput';
import { Colors } from '../../ui/style/Colors';
import { Dimensions } from '../../ui/style/Dimensions';
import { FontSize } from '../../ui/style/FontSize';

type Props = Omit<ComponentProps<typeof TextInput>, 'placeholder'> & {
  readonly placeholder: string;
  /** Error message about the text, shown after the input has lost the focus. */
  readonly problem?: string | undefined;
};

/** An input for the dark login screen, without automatic capitals or corrections. */
export const LoginInput = ({ problem, ...props }: Props) => {
  const [focused, setFocused] = useState(false);
  const shownProblem = !focused && problem;
  return (
    <View style={styles.field}>
      <TextInput
        {...props}
        aria-label={props.placeholder}
        placeholderTextColor={Colors.grayLight}
        autoCapitalize="none"
        autoCorrect={false}
        onFocus={() => Effect.sync(() => setFocused(true))}
        onBlur={() => Effect.sync(() => setFocused(false))}
        style={[styles.input, focused && styles.focused, shownProblem && styles.wrong]}
      />
      <FieldError style={styles.problem}>{shownProblem}</FieldError>
    </View>
  );
};

const styles = StyleSheet.create({
  // The negative margin places the error text in the gap below the input.
  field: { marginBottom: -Dimensions.space16, gap: Dimensions.space2 },
  input: {
    minHeight: Dimensions.space48,
    paddingHorizontal: Dimensions.space16,
    borderWidth: Dimensions.space1,
    borderColor: Colors.white,
    borderRadius: Dimensions.space4,
    outlineColor: Colors.blue,
    outlineStyle: 'solid',
    color: Colors.white,
    fontSize: FontSize.size16,
  },
  focused: { borderColor: Colors.blue, outlineWidth: Dimensions.space1 },
  wrong: { borderColor: Colors.red },
  problem: { color: Colors.white },
});
