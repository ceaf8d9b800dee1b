import { type ComponentRef, useEffect, useRef } from 'react';
import type { View } from 'react-native';
import { moveFocusInto } from './focus';

/** Returns a ref for a button that opens something. The button gets the focus back when `open` becomes false. */
export const useReturnFocus = (open: boolean) => {
  const button = useRef<ComponentRef<typeof View>>(null);
  useEffect(() => (open ? () => void (button.current && moveFocusInto(button.current)) : undefined), [open]);
  return button;
};
