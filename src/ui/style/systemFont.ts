/** The fonts of React Native's texts in a browser, for elements that are not rendered by React Native. */
export const systemFont = "-apple-system, BlinkMacSystemFont, 'Segoe UI', Roboto, Helvetica, Arial, sans-serif";
