import { vi } from 'vitest';

/** Without `navigator`, the app is in English, whatever the language of this computer. */
vi.stubGlobal('navigator', undefined);
