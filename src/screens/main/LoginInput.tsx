import { type ComponentProps, useState } from 'react';
import { StyleSheet } from 'react-native';
import { Effect } from '../../effect';
import { TextInput } from '../../ui/native/TextInput';
import { Colors } from '../../ui/style/Colors';
import { Dimensions } from '../../ui/style/Dimensions';
import { FontSize } from '../../ui/style/FontSize';

type Props = Omit<ComponentProps<typeof TextInput>, 'placeholder'> & { readonly placeholder: string };

/** A text that is taken just as it is typed, on a dark screen. */
export const LoginInput = (props: Props) => {
  const [focused, setFocused] = useState(false);
  return (
    <TextInput
      {...props}
      aria-label={props.placeholder}
      placeholderTextColor={Colors.grayLight}
      autoCapitalize="none"
      autoCorrect={false}
      onFocus={() => Effect.sync(() => setFocused(true))}
      onBlur={() => Effect.sync(() => setFocused(false))}
      style={[styles.input, focused && styles.focused]}
    />
  );
};

const styles = StyleSheet.create({
  input: {
    height: Dimensions.space48,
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
});
