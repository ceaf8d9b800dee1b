import { type ComponentRef, useEffect, useRef } from 'react';
import type { View } from 'react-native';
import { enter } from './focus';

/** For the button that opened something: it takes the focus back from what goes when that closes. */
export const useFocusBack = (open: boolean) => {
  const button = useRef<ComponentRef<typeof View>>(null);
  useEffect(() => (open ? () => void (button.current && enter(button.current)) : undefined), [open]);
  return button;
};
