import { vi } from 'vitest';

/** Many tests run at the same time and slow each other down, so `vi.waitFor` waits up to 30 seconds by default. */
const { waitFor } = vi;
vi.waitFor = (callback, options = 30_000) => waitFor(callback, options);
