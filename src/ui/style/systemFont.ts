/** React Native's default fonts in browsers. For elements that React Native does not render, such as e-mails. */
export const systemFont = "-apple-system, BlinkMacSystemFont, 'Segoe UI', Roboto, Helvetica, Arial, sans-serif";
