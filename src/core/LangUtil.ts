/** Letters without their accents. */
export const stripDiacritics = (text: string) => text.normalize('NFD').replace(/[\u0300-\u036f]+/g, '');

/** Without accents and capitals. */
export const plainText = (text: string) => stripDiacritics(text.toLowerCase());

/** Without blanks, too. */
export const normaliseForSearch = (text: string) => plainText(text).replace(/\s/g, '');

/** The words that somebody searches for. Blanks in front give an empty word, which every text contains. */
export const searchWords = (text: string): readonly string[] => plainText(text.trimEnd()).split(/\s+/);
