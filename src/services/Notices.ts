import { makeSourceRef } from '../core/SourceRef';
import { startForGood } from '../core/work';
import { Effect } from '../effect';

const shownFor = '8 seconds';

/** What the app has to tell the user beside what is on the screen. The newest takes the place of the one before. */
export const makeNotices = () => {
  const shown = makeSourceRef<{ readonly text: string } | undefined>(undefined);
  return {
    source: shown.source,
    /** It goes by itself. */
    tell: (text: string) =>
      Effect.suspend(() => {
        const notice = { text };
        const go = shown.update((held) => (held === notice ? undefined : held));
        return Effect.andThen(
          shown.set(notice),
          startForGood(Effect.andThen(Effect.sleep(shownFor), go), 'Failed to take a notice away'),
        );
      }),
    /** For what was done after all: a notice that begins so is not true any more. */
    takeBack: (beginning: string) => shown.update((held) => (held?.text.startsWith(beginning) ? undefined : held)),
    clear: shown.set(undefined),
  };
};
export type Notices = ReturnType<typeof makeNotices>;
