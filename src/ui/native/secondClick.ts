/** Only browsers tell which click is the second one. */
export const ignoreSecondClick = (_: unknown): (() => void) | undefined => undefined;
