import { makeSourceRef, makeTopic } from '../core/SourceRef';
import { same } from '../core/same';
import { startForGood } from '../core/work';
import { Effect } from '../effect';
import { type Route, sameAs } from './navigation/Route';
import { shownFor } from './shownFor';

/** A short message to the user on the current screen, such as "Saved" or "Not sent". */
export interface Notice {
  /** Absent while a request is waiting for its response; a standard text is shown instead. */
  readonly text?: string;
  /** The form that failed to be submitted. */
  readonly about?: Route;
  /** The name of the task, contact or chat that the notice is about. The user may be looking at another one by now. */
  readonly title?: string | undefined;
  /** Opens the screen that the notice is about. */
  readonly open?: Effect.Effect<unknown> | undefined;
  /**
   * The screen that `open` leads to. The notice stays until the user opens that screen, dismisses the notice, or gets a
   * newer one about the same screen.
   */
  readonly until?: Route;
}
export type NoticeOptions = Omit<Notice, 'text'>;

/** How long a request may run before a notice says that the response is missing. Longer than the request timeout. */
const timeForAnswer = '4 seconds';

/** Notices to the user: confirmations, failures, and requests that take long. */
export const makeNotices = () => {
  const all = makeSourceRef<readonly Notice[]>([]);
  const told = makeTopic<Notice>();
  const takeIf = (isOver: (one: Notice) => boolean | undefined) =>
    all.update((notices) => (notices.some(isOver) ? notices.filter((one) => !isOver(one)) : notices));
  /** Adds a notice. Replaces the previous one with the same `until`, but keeps those that wait for a response. */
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
    /** All current notices. Only the last one is visible; when it is removed, the one before it is shown again. */
    source: all.source,
    now: all.now,
    /** Emits each notice once, to be read out by screen readers. */
    told: told.source,
    /** Shows a notice. It disappears after a few seconds, unless `until` names a screen. */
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
    /** Shows that there is no response yet for as long as `work` runs. */
    await: awaitAnswer,
    /** Like `await`, but shows the notice only if `work` takes more than a few seconds. */
    awaitLate: <A, E>(work: Effect.Effect<A, E>) =>
      Effect.raceFirst(work, Effect.delay(awaitAnswer(Effect.never), timeForAnswer)),
    /**
     * Removes notices whose text starts with `beginning`, for example because the failed request is retried. Keeps
     * notices with `until`.
     */
    takeBack: (beginning: string) => takeIf(({ text, until }) => !until && text?.startsWith(beginning)),
    /** Removes the notices about a form that is submitted again or closed. */
    forget: (form: Route) => takeIf(({ about }) => about && sameAs(form)(about)),
    /** Removes the notices that lead to `screen`, because the user has opened it. */
    arrived: (screen: Route) => takeIf(({ until }) => until && sameAs(screen)(until)),
    /** Dismisses the visible notice. If it says that a response is missing, dismisses all notices that say so. */
    clear: Effect.suspend(() => {
      const shown = all.now().at(-1);
      return takeIf((one) => one === shown || (!one.text && !shown?.text));
    }),
  };
};
export type Notices = ReturnType<typeof makeNotices>;
