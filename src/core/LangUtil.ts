/** Letters without their accents: what a search compares. */
export const stripDiacritics = (text: string) => text.normalize('NFD').replace(/[\u0300-\u036f]+/g, '');

/** Without accents, capitals and blanks. */
export const normaliseForSearch = (text: string) => stripDiacritics(text).toLowerCase().replace(/\s/g, '');

/** The words that somebody searches for. Blanks in front give an empty word, which every text contains. */
export const searchWords = (text: string): readonly string[] =>
  stripDiacritics(text.trimEnd().toLowerCase()).split(/\s+/);
