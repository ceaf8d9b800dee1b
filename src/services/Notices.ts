import { makeSourceRef, makeTopic } from '../core/SourceRef';
import { startForGood } from '../core/work';
import { Effect } from '../effect';
import { type Route, sameAs } from './navigation/Route';
import { shownFor } from './shownFor';

export interface Notice {
  /** Absent while nobody knows what has become of something. */
  readonly text?: string;
  /** The form that could not be sent. */
  readonly about?: Route;
  /** What that form is about: its user may be in another one by now. */
  readonly title?: string | undefined;
  /** Leads to what it is about. */
  readonly open?: Effect.Effect<unknown> | undefined;
  /** Until it is pressed, or there is something newer. */
  readonly stays?: boolean;
}
/** What a notice has beside its text. */
export type NoticeOptions = Omit<Notice, 'text'>;

/** Longer than a request waits for its answer. */
const timeForAnswer = '4 seconds';

/** What the app has to tell the user beside what is on the screen. The newest takes the place of the one before. */
export const makeNotices = () => {
  const shown = makeSourceRef<Notice | undefined>(undefined);
  const told = makeTopic<Notice>();
  const show = (notice: Notice) =>
    Effect.andThen(
      shown.set(notice),
      Effect.sync(() => told.publish(notice)),
    );
  const take = (notice: Notice) => shown.update((held) => (held === notice ? undefined : held));
  const awaitAnswer = <A, E>(work: Effect.Effect<A, E>) =>
    Effect.suspend(() => {
      const notice: Notice = {};
      return Effect.andThen(show(notice), Effect.ensuring(work, take(notice)));
    });
  return {
    source: shown.source,
    /** Each once, however long it is shown, and in how many places. */
    told: told.source,
    /** It goes by itself, unless it stays. A press takes it away, and runs `open`. */
    tell: (text: string, options: NoticeOptions = {}) =>
      Effect.suspend(() => {
        const notice: Notice = { text, ...options };
        const goes = Effect.andThen(Effect.sleep(shownFor), take(notice));
        return Effect.andThen(
          show(notice),
          notice.stays ? Effect.void : startForGood(goes, 'Failed to take a notice away'),
        );
      }),
    /** Tells that there is no answer yet, for as long as the work runs. */
    await: awaitAnswer,
    /** The same for work that mostly has its answer before anybody wonders. */
    awaitLate: <A, E>(work: Effect.Effect<A, E>) =>
      Effect.raceFirst(work, Effect.delay(awaitAnswer(Effect.never), timeForAnswer)),
    /** For what is tried again, or was done after all: a notice that begins so is not true any more. */
    takeBack: (beginning: string) => shown.update((held) => (held?.text?.startsWith(beginning) ? undefined : held)),
    /** For a form that is sent again, or has gone. */
    forget: (form: Route) => shown.update((held) => (held?.about && sameAs(form)(held.about) ? undefined : held)),
    clear: shown.set(undefined),
  };
};
export type Notices = ReturnType<typeof makeNotices>;
