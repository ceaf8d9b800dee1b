/** A key press as browsers report it. Phones omit all of these details. */
export interface KeyPress {
  readonly key?: string;
  readonly shiftKey?: boolean;
  readonly nativeEvent: { readonly isComposing?: boolean; readonly keyCode?: number };
}

/** Some browsers report only by this key code that a key belongs to an input method. */
const composingKeyCode = 229;

declare const matchMedia: (query: string) => { readonly matches: boolean };
/** Whether the device has a keyboard with Shift. A phone's keyboard needs Enter for new lines. */
const hasShift = () => matchMedia('(pointer: fine)').matches;

/** Whether Enter was pressed without Shift, which would start a new line, and not to confirm a composed character. */
export const isSubmittingEnter = ({ key, shiftKey, nativeEvent }: KeyPress): boolean =>
  key === 'Enter' && !shiftKey && !nativeEvent.isComposing && nativeEvent.keyCode !== composingKeyCode && hasShift();
