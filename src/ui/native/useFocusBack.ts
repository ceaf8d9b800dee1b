import { type ComponentRef, useEffect, useRef } from 'react';
import type { View } from 'react-native';
import { enter } from './focus';

/** Returns a ref for a button that opens something. The button gets the focus back when `open` becomes false. */
export const useFocusBack = (open: boolean) => {
  const button = useRef<ComponentRef<typeof View>>(null);
  useEffect(() => (open ? () => void (button.current && enter(button.current)) : undefined), [open]);
  return button;
};
