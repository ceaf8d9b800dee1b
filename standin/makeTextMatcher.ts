import { withoutAccents } from './company/people';

const plain = (text: string) => withoutAccents(text).toLowerCase();

/** Creates a function that checks whether texts contain all words of a search, ignoring accents and case. */
export const makeTextMatcher = (search = '') => {
  const words = plain(search).split(/\s+/).filter(Boolean);
  return (...texts: readonly (string | undefined)[]) => {
    if (words.length === 0) return true;
    const all = plain(texts.join('\n'));
    return words.every((word) => all.includes(word));
  };
};
