import { useState } from 'react';

/** The selected part of a text. Without a selection, `start` and `end` are the position of the caret. */
export interface Selection {
  readonly start: number;
  readonly end: number;
}
interface Typing<T> {
  /** The latest value from the parent. */
  readonly value: T;
  readonly text: T;
  /** Typed texts that the parent may still pass back. */
  readonly unconfirmedTexts: readonly string[];
  readonly selection: Selection | undefined;
  /** The selection to apply, because a new text from the parent has moved the caret. */
  readonly newSelection: Selection | undefined;
}

/** Returns the position of the caret in a new text, at the same distance from the end as before. */
const shiftCaret = (text = '', before = '', at: number) => Math.max(0, at + text.length - before.length);

const applyParentValue = <T extends string | undefined>(typing: Typing<T>, value: T): Typing<T> => {
  const { text, unconfirmedTexts, selection } = typing;
  if (value === text) return { ...typing, value, unconfirmedTexts: [] };
  if (value !== undefined && unconfirmedTexts.includes(value)) return { ...typing, value };
  const newSelection = selection && {
    start: shiftCaret(value, text, selection.start),
    end: shiftCaret(value, text, selection.end),
  };
  return { value, text: value, unconfirmedTexts: [], selection: newSelection, newSelection };
};

/**
 * The state of a text input. Typed text shows at once, even if the parent passes it back later. Any other new `value`
 * replaces the text.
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
    type: (text: T & string, selection?: Selection) =>
      setTyping((before) => {
        // The new selection is reported only later: in a browser, when the key is released.
        const caret = shiftCaret(text, before.text, before.selection?.end ?? 0);
        const typed = before.selection && { start: caret, end: caret };
        const unconfirmedTexts = [...before.unconfirmedTexts, text];
        return { ...before, text, unconfirmedTexts, selection: selection ?? typed, newSelection: undefined };
      }),
    select: (selection: Selection) => setTyping((before) => ({ ...before, selection, newSelection: undefined })),
  };
};
