/** How long a notice is shown if it disappears by itself, in milliseconds. */
export const shownFor = 8_000;
