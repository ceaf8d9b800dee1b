/** The levels of the Android API from which on something can be used. */
export const AndroidVersion = {
  minAnswerPhoneCalls: 26,
  /** Before it, an `HtmlView` has to scroll by itself. */
  minAutoHeightWebView: 27,
} as const;
