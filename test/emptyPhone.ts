import { vi } from 'vitest';
import { Effect } from '../src/effect';
import { LocalStorageRuntime } from '../src/services/LocalStorageRuntime';

/** On a busy machine a notice would be gone before it is looked for, and one that should be gone would go by itself. */
vi.mock('../src/services/shownFor', () => ({ shownFor: 90_000 }));

/** All tests share one browser. What somebody has written in another one is not given back here. */
for (const name of ['writing', 'writingElsewhere'] as const) {
  vi.spyOn(LocalStorageRuntime, name).mockReturnValue(Effect.succeed([]));
}
vi.spyOn(LocalStorageRuntime, 'takeLeft').mockReturnValue(Effect.never);
