/** Does nothing, because only browsers report double clicks. */
export const ignoreStrayClicks = () => () => {};
