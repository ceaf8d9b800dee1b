import { vi } from 'vitest';

/** Without a navigator the app speaks English, whatever language this computer is set to. */
vi.stubGlobal('navigator', undefined);
