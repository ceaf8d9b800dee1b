/** A text that could not be sent. */
export interface ReturnedText {
  /** Each is taken back once. */
  readonly id: string;
  readonly text: string;
}

export interface Draft {
  readonly text: string;
  /** Which text came back last. */
  readonly taken?: string;
  /** Only until the next change. */
  readonly justTaken?: { readonly returned: string; readonly typed: string };
}

const joined = (returned: string, typed: string) => (typed === '' ? returned : `${returned}\n${typed}`);

/** Of several that come back at once, the later stands below the earlier. */
export const takeBack = ({ text, justTaken }: Draft, { id, text: lost }: ReturnedText): Draft => {
  const typed = justTaken?.typed ?? text;
  const returned = justTaken ? joined(justTaken.returned, lost) : lost;
  return { text: joined(returned, typed), taken: id, justTaken: { returned, typed } };
};

/**
 * A phone may still tell a letter that was typed before the returned text had reached its screen. That text then comes
 * back once more, else it would be lost.
 */
export const typeInto = ({ justTaken, ...draft }: Draft, text: string): Draft => {
  const unaware =
    justTaken?.typed && text.startsWith(justTaken.typed) && !text.startsWith(justTaken.returned) && justTaken;
  return unaware ? { ...draft, text: joined(unaware.returned, text), justTaken: unaware } : { ...draft, text };
};
