import { withoutAccents } from './company/people';

const plain = (text: string) => withoutAccents(text).toLowerCase();

/** Whether all words of a search stand somewhere in some texts, whatever their accents and capitals. */
export const findsText = (search = '') => {
  const words = plain(search).split(/\s+/).filter(Boolean);
  return (...texts: readonly (string | undefined)[]) => {
    if (words.length === 0) return true;
    const all = plain(texts.join('\n'));
    return words.every((word) => all.includes(word));
  };
};
