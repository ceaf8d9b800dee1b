/** How long a notice is shown if it disappears by itself, in milliseconds. */
export const noticeDurationMs = 8_000;
