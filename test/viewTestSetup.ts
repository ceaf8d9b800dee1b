import { vi } from 'vitest';
import { Effect } from '../src/effect';
import { LocalStorageRuntime } from '../src/services/LocalStorageRuntime';

/**
 * Notices stay for 90 seconds. With the usual 8 seconds, a notice could disappear before a slow test sees it. A test
 * that expects the app to close a notice could also pass by accident.
 */
vi.mock('../src/services/noticeDuration', () => ({ noticeDurationMs: 90_000 }));

/** All tests share one browser, so drafts that other tests have stored must not be restored. */
for (const name of ['loadDrafts', 'loadOtherDrafts'] as const) {
  vi.spyOn(LocalStorageRuntime, name).mockReturnValue(Effect.succeed([]));
}
vi.spyOn(LocalStorageRuntime, 'takeOverClosedWindow').mockReturnValue(Effect.never);
