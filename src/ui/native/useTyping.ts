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
  readonly told: readonly string[];
  readonly selection: Selection | undefined;
  /** The selection to apply, because a new text from the parent has moved the caret. */
  readonly moved: Selection | undefined;
}

/** Returns the position of the caret in a new text, at the same distance from the end as before. */
const caretIn = (text = '', before = '', at: number) => Math.max(0, at + text.length - before.length);

const received = <T extends string | undefined>(typing: Typing<T>, value: T): Typing<T> => {
  const { text, told, selection } = typing;
  if (value === text) return { ...typing, value, told: [] };
  if (value !== undefined && told.includes(value)) return { ...typing, value };
  const moved = selection && {
    start: caretIn(value, text, selection.start),
    end: caretIn(value, text, selection.end),
  };
  return { value, text: value, told: [], selection: moved, moved };
};

/**
 * The state of a text input. Typed text shows at once, even if the parent passes it back later. Any other new `value`
 * replaces the text.
 */
export const useTyping = <T extends string | undefined>(value: T) => {
  const [typing, setTyping] = useState<Typing<T>>({
    value,
    text: value,
    told: [],
    selection: undefined,
    moved: undefined,
  });
  if (value !== typing.value) setTyping(received(typing, value));
  return {
    ...typing,
    type: (text: T & string, selection?: Selection) =>
      setTyping((before) => {
        // The new selection is reported only later: in a browser, when the key is released.
        const caret = caretIn(text, before.text, before.selection?.end ?? 0);
        const typed = before.selection && { start: caret, end: caret };
        const told = [...before.told, text];
        return { ...before, text, told, selection: selection ?? typed, moved: undefined };
      }),
    select: (selection: Selection) => setTyping((before) => ({ ...before, selection, moved: undefined })),
  };
};
