/** Removes accents from letters. */
export const stripDiacritics = (text: string) => text.normalize('NFD').replace(/[\u0300-\u036f]+/g, '');

/** Converts a string to lower case and removes accents. */
export const toPlainLowerCase = (text: string) => stripDiacritics(text.toLowerCase());

/** Converts a string to lower case and removes accents and spaces. */
export const normaliseForSearch = (text: string) => toPlainLowerCase(text).replace(/\s/g, '');

/** Splits a search into lower-case words without accents. Leading spaces add an empty word, which always matches. */
export const searchWords = (text: string): readonly string[] => toPlainLowerCase(text.trimEnd()).split(/\s+/);
