/** Only browsers tell which click is a second one. */
export const ignoreStrayClicks = () => () => {};
