import { useEffect } from 'react';
import { AccessibilityInfo, Text, type TextProps } from 'react-native';

interface Props extends TextProps {
  readonly role?: 'alert' | 'status';
  readonly children: string;
}

/** A text that screen readers say as soon as it is there. */
export const AlertText = ({ role = 'alert', children, ...props }: Props) => {
  // Browsers say alerts by themselves.
  useEffect(() => AccessibilityInfo.announceForAccessibility(children), [children]);
  return (
    <Text {...props} role={role}>
      {children}
    </Text>
  );
};
