/** Removes accents from letters. */
export const stripDiacritics = (text: string) => text.normalize('NFD').replace(/[\u0300-\u036f]+/g, '');

/** Converts a text to lower case without accents. */
export const toPlainLowerCase = (text: string) => stripDiacritics(text.toLowerCase());

/** Converts a text to lower case without accents or spaces. */
export const normaliseForSearch = (text: string) => toPlainLowerCase(text).replace(/\s/g, '');

/** Splits a search text into plain words. Leading spaces produce an empty word, which every text contains. */
export const searchWords = (text: string): readonly string[] => toPlainLowerCase(text.trimEnd()).split(/\s+/);
