/** The fonts that texts have in a browser, for what is no text of React Native. */
export const systemFont = "-apple-system, BlinkMacSystemFont, 'Segoe UI', Roboto, Helvetica, Arial, sans-serif";
