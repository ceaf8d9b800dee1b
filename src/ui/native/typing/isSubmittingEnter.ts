/** A key press as browsers report it. Phones omit all of these details. */
export interface KeyPress {
  readonly key?: string;
  readonly shiftKey?: boolean;
  readonly nativeEvent: { readonly isComposing?: boolean; readonly keyCode?: number };
}

/** The code of keys that compose a character, such as in Japanese. Some browsers report this but not `isComposing`. */
const composingKeyCode = 229;

declare const matchMedia: (query: string) => { readonly matches: boolean };
/** Whether the user can type Shift+Enter for a new line. On a phone's keyboard, Enter has to start the new line. */
const canTypeShiftEnter = () => matchMedia('(pointer: fine)').matches;

/** Whether a key press submits a multiline input: Enter, but not with Shift or to confirm a composed character. */
export const isSubmittingEnter = ({ key, shiftKey, nativeEvent }: KeyPress): boolean =>
  key === 'Enter' &&
  !shiftKey &&
  !nativeEvent.isComposing &&
  nativeEvent.keyCode !== composingKeyCode &&
  canTypeShiftEnter();
