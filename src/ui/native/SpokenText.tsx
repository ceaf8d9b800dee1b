import { useEffect } from 'react';
import { Text, type TextProps } from 'react-native';
import { say } from './say';

interface Props extends TextProps {
  readonly children: string;
}

/** A text that screen readers announce when it appears or changes. */
export const SpokenText = ({ children, ...props }: Props) => {
  useEffect(() => say(children), [children]);
  return <Text {...props}>{children}</Text>;
};
