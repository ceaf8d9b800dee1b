import { useEffect, useRef } from 'react';
import type { ViewInstance } from 'react-native';
import { moveFocusInto } from './focus';

/** Returns a ref for a button that opens something. The button gets the focus back when `open` becomes false. */
export const useReturnFocus = (open: boolean) => {
  const button = useRef<ViewInstance>(null);
  useEffect(() => (open ? () => void (button.current && moveFocusInto(button.current)) : undefined), [open]);
  return button;
};
