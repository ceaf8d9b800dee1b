import { useState } from 'react';

/** What is marked in a text, or where the caret stands. */
export interface Selection {
  readonly start: number;
  readonly end: number;
}
interface Typing<T> {
  /** What the owner passed last. */
  readonly value: T;
  readonly text: T;
  /** What was typed and may still come back as the owner's value. */
  readonly told: readonly string[];
  readonly selection: Selection | undefined;
  /** The selection belongs here, since a text of the owner has moved what was around it. */
  readonly moved: Selection | undefined;
}

/** What stands behind the caret stays behind it. */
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
 * A text that somebody types: it changes at once, though its owner may pass it back later, and every other text that
 * the owner passes takes its place.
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
        // The keyboard tells the new place only later: in a browser, not before the key is released.
        const caret = caretIn(text, before.text, before.selection?.end ?? 0);
        const typed = before.selection && { start: caret, end: caret };
        const told = [...before.told, text];
        return { ...before, text, told, selection: selection ?? typed, moved: undefined };
      }),
    select: (selection: Selection) => setTyping((before) => ({ ...before, selection, moved: undefined })),
  };
};
