/** How long a notice stays that goes by itself, in milliseconds. */
export const shownFor = 8_000;
