/** A pressed key as browsers tell it. Phones leave out all of this. */
export interface KeyPress {
  readonly key?: string;
  readonly shiftKey?: boolean;
  readonly nativeEvent: { readonly isComposing?: boolean; readonly keyCode?: number };
}

/** In some browsers only this code tells that the key belongs to an input method. */
const composing = 229;

declare const matchMedia: (query: string) => { readonly matches: boolean };
/** On a phone's keyboard nothing else could begin a new line. */
const hasShift = () => matchMedia('(pointer: fine)').matches;

/** Enter alone: with Shift it begins a new line, and while a letter is being composed it only confirms the letter. */
export const isEnter = ({ key, shiftKey, nativeEvent }: KeyPress): boolean =>
  key === 'Enter' && !shiftKey && !nativeEvent.isComposing && nativeEvent.keyCode !== composing && hasShift();
