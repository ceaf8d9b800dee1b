import { vi } from 'vitest';
import { Effect } from '../src/effect';
import { LocalStorageRuntime } from '../src/services/LocalStorageRuntime';

/** All tests share one browser. What somebody has written in another one is not given back here. */
vi.spyOn(LocalStorageRuntime, 'writing').mockReturnValue(Effect.succeed([]));
