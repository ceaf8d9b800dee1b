import { afterEach, beforeEach, vi } from 'vitest';

/** Keeps what the app logs out of the way of each test in the file. Yields what the present one has logged. */
export const quietLog = () => {
  const levels = (['error', 'warn', 'info'] as const).map((level) => vi.spyOn(console, level));
  beforeEach(() => {
    for (const level of levels) level.mockImplementation(() => {});
  });
  afterEach(() => void vi.clearAllMocks());
  return () => levels.flatMap(({ mock }) => mock.calls);
};
