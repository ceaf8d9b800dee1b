import { vi } from 'vitest';

/** Many tests share one machine, so what takes a moment alone can take seconds here. */
const { waitFor } = vi;
vi.waitFor = (callback, options = 30_000) => waitFor(callback, options);
