import { makeSourceRef, makeTopic } from '../core/SourceRef';
import { same } from '../core/same';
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
  /** Where `open` leads. It stays until its user is there, or closes it, or there is something newer about that place. */
  readonly until?: Route;
}
/** What a notice has beside its text. */
export type NoticeOptions = Omit<Notice, 'text'>;

/** Longer than a request waits for its answer. */
const timeForAnswer = '4 seconds';

/** What the app has to tell the user beside what is on the screen. */
export const makeNotices = () => {
  const all = makeSourceRef<readonly Notice[]>([]);
  const told = makeTopic<Notice>();
  const takeIf = (isOver: (one: Notice) => boolean | undefined) =>
    all.update((notices) => (notices.some(isOver) ? notices.filter((one) => !isOver(one)) : notices));
  /** Of each place one thing is told, and one of all that does not stay. */
  const add = (notice: Notice) =>
    Effect.andThen(
      all.update((notices) => [...notices.filter(({ text, until }) => !text || !same(until, notice.until)), notice]),
      Effect.sync(() => told.publish(notice)),
    );
  const awaitAnswer = <A, E>(work: Effect.Effect<A, E>) =>
    Effect.suspend(() => {
      const notice: Notice = {};
      const isAnswered = takeIf((one) => one === notice);
      return Effect.ensuring(Effect.andThen(add(notice), work), isAnswered);
    });
  return {
    /** The last one is shown. Once it is over, what still holds of those before it is told again. */
    source: all.source,
    now: all.now,
    /** Each once, however long it is shown, and in how many places. */
    told: told.source,
    /** It goes by itself, unless it stays until its user is somewhere. */
    tell: (text: string, options: NoticeOptions = {}) =>
      Effect.gen(function* () {
        const notice: Notice = { text, ...options };
        yield* add(notice);
        if (notice.until) return;
        const goes = Effect.andThen(
          Effect.sleep(shownFor),
          takeIf((one) => one === notice),
        );
        yield* startForGood(goes, 'Failed to take a notice away');
      }),
    /** Tells that there is no answer yet, for as long as the work runs. */
    await: awaitAnswer,
    /** The same for work that mostly has its answer before anybody wonders. */
    awaitLate: <A, E>(work: Effect.Effect<A, E>) =>
      Effect.raceFirst(work, Effect.delay(awaitAnswer(Effect.never), timeForAnswer)),
    /** For what is tried again, or was done after all: a notice that begins so is not true any more, unless it stays. */
    takeBack: (beginning: string) => takeIf(({ text, until }) => !until && text?.startsWith(beginning)),
    /** For a form that is sent again, or has gone. */
    forget: (form: Route) => takeIf(({ about }) => about && sameAs(form)(about)),
    /** For a screen to which its user has come. */
    arrived: (screen: Route) => takeIf(({ until }) => until && sameAs(screen)(until)),
    /** Its user has seen it. Whoever does so while there is no answer yet need not do it again for the next one. */
    clear: Effect.suspend(() => {
      const shown = all.now().at(-1);
      return takeIf((one) => one === shown || (!one.text && !shown?.text));
    }),
  };
};
export type Notices = ReturnType<typeof makeNotices>;
