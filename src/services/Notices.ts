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
  /** What that form or conversation is about: its user may be in another one by now. */
  readonly title?: string | undefined;
  /** Leads to what it is about. */
  readonly open?: Effect.Effect<unknown> | undefined;
  /** Where `open` leads. Until its user is there, or presses it, or there is something newer, it stays. */
  readonly until?: Route;
}
/** What a notice has beside its text. */
export type NoticeOptions = Omit<Notice, 'text'>;

/** Longer than a request waits for its answer. */
const timeForAnswer = '4 seconds';

/** What the app has to tell the user beside what is on the screen. The newest takes the place of the one before. */
export const makeNotices = () => {
  const shown = makeSourceRef<Notice | undefined>(undefined);
  const told = makeTopic<Notice>();
  /** What has no answer yet is told again once nothing else is. */
  const awaited = new Set<Notice>();
  const show = (notice: Notice) =>
    Effect.andThen(
      shown.set(notice),
      Effect.sync(() => told.publish(notice)),
    );
  const takeIf = (isOver: (held: Notice) => boolean | undefined) =>
    shown.update((held) => (held && isOver(held) ? [...awaited].at(-1) : held));
  const take = (notice: Notice) => takeIf((held) => held === notice);
  const awaitAnswer = <A, E>(work: Effect.Effect<A, E>) =>
    Effect.suspend(() => {
      const notice: Notice = {};
      awaited.add(notice);
      const isOver = Effect.suspend(() => {
        awaited.delete(notice);
        return take(notice);
      });
      return Effect.ensuring(Effect.andThen(show(notice), work), isOver);
    });
  return {
    source: shown.source,
    now: shown.now,
    /** Each once, however long it is shown, and in how many places. */
    told: told.source,
    /** It goes by itself, unless it stays for something. A press takes it away, and runs `open`. */
    tell: (text: string, options: NoticeOptions = {}) =>
      Effect.suspend(() => {
        const notice: Notice = { text, ...options };
        const goes = Effect.andThen(Effect.sleep(shownFor), take(notice));
        return Effect.andThen(
          show(notice),
          notice.until ? Effect.void : startForGood(goes, 'Failed to take a notice away'),
        );
      }),
    /** Tells that there is no answer yet, for as long as the work runs. */
    await: awaitAnswer,
    /** The same for work that mostly has its answer before anybody wonders. */
    awaitLate: <A, E>(work: Effect.Effect<A, E>) =>
      Effect.raceFirst(work, Effect.delay(awaitAnswer(Effect.never), timeForAnswer)),
    /** For what is tried again, or was done after all: a notice that begins so is not true any more. */
    takeBack: (beginning: string) => takeIf(({ text }) => text?.startsWith(beginning)),
    /** For a form that is sent again, or has gone. */
    forget: (form: Route) => takeIf(({ about }) => about && sameAs(form)(about)),
    /** For a screen to which its user has come. */
    arrived: (screen: Route) => takeIf(({ until }) => until && sameAs(screen)(until)),
    /** Its user has seen it. */
    clear: Effect.suspend(() => {
      if (shown.now()?.text === undefined) awaited.clear();
      return takeIf(() => true);
    }),
  };
};
export type Notices = ReturnType<typeof makeNotices>;
