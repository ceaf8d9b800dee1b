import { useState } from 'react';

/** The selection in a text input. If no text is selected, `start` and `end` are both the cursor's position. */
export interface Selection {
  readonly start: number;
  readonly end: number;
}
interface Typing<T> {
  /** The latest value from the parent. */
  readonly value: T;
  readonly text: T;
  /** Texts that the user has typed, and that the parent may still pass back as `value`. */
  readonly unconfirmedTexts: readonly string[];
  readonly selection: Selection | undefined;
  /** The selection to apply, because a new text from the parent has moved the cursor. */
  readonly newSelection: Selection | undefined;
}

/** Returns the cursor's position after a change of the text, at the same distance from the end as before. */
const shiftCursor = (text = '', before = '', at: number) => Math.max(0, at + text.length - before.length);

const applyParentValue = <T extends string | undefined>(typing: Typing<T>, value: T): Typing<T> => {
  const { text, unconfirmedTexts, selection } = typing;
  if (value === text) return { ...typing, value, unconfirmedTexts: [] };
  if (value !== undefined && unconfirmedTexts.includes(value)) return { ...typing, value };
  const newSelection = selection && {
    start: shiftCursor(value, text, selection.start),
    end: shiftCursor(value, text, selection.end),
  };
  return { value, text: value, unconfirmedTexts: [], selection: newSelection, newSelection };
};

/**
 * The state of a text input. Typed text shows at once, without waiting until the parent passes it back as `value`. Any
 * other new `value` replaces the text.
 */
export const useTypedText = <T extends string | undefined>(value: T) => {
  const [typing, setTyping] = useState<Typing<T>>({
    value,
    text: value,
    unconfirmedTexts: [],
    selection: undefined,
    newSelection: undefined,
  });
  if (value !== typing.value) setTyping(applyParentValue(typing, value));
  return {
    ...typing,
    setTypedText: (text: T & string, selection?: Selection) =>
      setTyping((before) => {
        // Computes the new cursor position, because browsers report it only when the key is released.
        const cursor = shiftCursor(text, before.text, before.selection?.end ?? 0);
        const typed = before.selection && { start: cursor, end: cursor };
        const unconfirmedTexts = [...before.unconfirmedTexts, text];
        return { ...before, text, unconfirmedTexts, selection: selection ?? typed, newSelection: undefined };
      }),
    setSelection: (selection: Selection) => setTyping((before) => ({ ...before, selection, newSelection: undefined })),
  };
};
