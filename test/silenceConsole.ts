import { afterEach, beforeEach, vi } from 'vitest';

/** Silences the console for all tests in a file. The returned function lists what the current test has logged. */
export const silenceConsole = () => {
  const levels = (['error', 'warn', 'info'] as const).map((level) => vi.spyOn(console, level));
  beforeEach(() => {
    for (const level of levels) level.mockImplementation(() => {});
  });
  afterEach(() => void vi.clearAllMocks());
  return () => levels.flatMap(({ mock }) => mock.calls);
};
