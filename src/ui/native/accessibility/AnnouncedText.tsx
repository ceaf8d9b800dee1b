import { useEffect } from 'react';
import { Text, type TextProps } from 'react-native';
import { announce } from './announce';

interface Props extends TextProps {
  readonly children: string;
}

/** Text that screen readers announce when it appears or changes. */
export const AnnouncedText = ({ children, ...props }: Props) => {
  useEffect(() => announce(children), [children]);
  return <Text {...props}>{children}</Text>;
};
