import { isDeepEqual } from '../core/isDeepEqual';
import { makeSourceRef, makeTopic, map } from '../core/SourceRef';
import { startUnscoped } from '../core/work';
import { Effect } from '../effect';
import { untilBackground, untilForeground } from '../platform/foreground';
import { matchesRoute, type Route } from './navigation/Route';
import { noticeDurationMs } from './noticeDuration';

/** A short message to the user on the current screen, such as "Saved" or "Not sent". */
export interface Notice {
  /** Absent while a request is waiting for its response; a standard text is shown instead. */
  readonly text?: string;
  /** The form whose submission failed. The notice is removed when the form is submitted again or closed. */
  readonly failedForm?: Route;
  /** The name of what the notice is about, such as a task or a contact, which may no longer be on the screen. */
  readonly title?: string | undefined;
  /** Opens the screen that the notice is about. */
  readonly open?: Effect.Effect<unknown> | undefined;
  /**
   * The screen that `open` leads to. The notice stays until the user opens that screen, dismisses the notice, or gets a
   * newer one about the same screen.
   */
  readonly targetScreen?: Route;
}
export type NoticeOptions = Omit<Notice, 'text'>;

/**
 * How long a request may run before the user is told that the response is missing. A single attempt with the default
 * timeout has ended by then.
 */
const slowRequestDelay = '4 seconds';

/**
 * Completes when a notice has been shown for a few seconds. Starts anew when the user returns to the app, because many
 * put the phone away right after a press.
 */
const untilSeen = Effect.repeat(
  Effect.andThen(
    untilForeground,
    Effect.raceFirst(Effect.as(Effect.sleep(noticeDurationMs), true), Effect.as(untilBackground, false)),
  ),
  { until: (isSeen) => isSeen },
);

/** Shows notices to the user: confirmations, failures and slow requests. */
export const makeNoticeService = () => {
  const all = makeSourceRef<readonly Notice[]>([]);
  /** The notices that `announcements` has not emitted yet. A topic alone would keep only the latest. */
  const unannounced: Notice[] = [];
  const announcements = makeTopic<void>();
  const removeNoticesIf = (shouldRemove: (one: Notice) => boolean | undefined) =>
    all.update((notices) => (notices.some(shouldRemove) ? notices.filter((one) => !shouldRemove(one)) : notices));
  /**
   * Adds a notice, which replaces earlier notices with the same `targetScreen`. Notices without a `targetScreen`
   * replace each other. Notices about pending requests are never replaced.
   */
  const addNotice = (notice: Notice) =>
    Effect.andThen(
      all.update((notices) => [
        ...notices.filter(({ text, targetScreen }) => !text || !isDeepEqual(targetScreen, notice.targetScreen)),
        notice,
      ]),
      Effect.sync(() => {
        unannounced.push(notice);
        announcements.publish();
      }),
    );
  const showWhilePending = <A, E>(work: Effect.Effect<A, E>) =>
    Effect.suspend(() => {
      const notice: Notice = {};
      const removeNotice = removeNoticesIf((one) => one === notice);
      return Effect.ensuring(Effect.andThen(addNotice(notice), work), removeNotice);
    });
  return {
    /** All current notices. Only the last one is visible; when it is removed, the one before it is shown again. */
    source: all.source,
    now: all.now,
    /** Emits new notices, to be read out by screen readers. Does not emit a notice again when it reappears. */
    announcements: map(announcements.source, () => unannounced.splice(0)),
    /** Shows a notice. It disappears after a few seconds, unless `targetScreen` names a screen. */
    showNotice: (text: string, options: NoticeOptions = {}) =>
      Effect.gen(function* () {
        const notice: Notice = { text, ...options };
        yield* addNotice(notice);
        if (notice.targetScreen) return;
        const expire = Effect.andThen(
          untilSeen,
          removeNoticesIf((one) => one === notice),
        );
        yield* startUnscoped(expire, 'Failed to remove a notice');
      }),
    /** Shows a notice that there is no response yet, for as long as `work` runs. */
    showWhilePending,
    /** Like `showWhilePending`, but shows the notice only if `work` takes more than a few seconds. */
    showIfSlow: <A, E>(work: Effect.Effect<A, E>) =>
      Effect.raceFirst(work, Effect.delay(showWhilePending(Effect.never), slowRequestDelay)),
    /**
     * Removes notices whose text starts with `beginning`, for example because the failed request is being retried.
     * Keeps notices with `targetScreen`.
     */
    removeStartingWith: (beginning: string) =>
      removeNoticesIf(({ text, targetScreen }) => !targetScreen && text?.startsWith(beginning)),
    /** Removes the notices about a form that is submitted again or closed. */
    removeForForm: (form: Route) => removeNoticesIf(({ failedForm }) => failedForm && matchesRoute(form)(failedForm)),
    /** Removes the notices that lead to `screen`, because the user has opened it. */
    removeForScreen: (screen: Route) =>
      removeNoticesIf(({ targetScreen }) => targetScreen && matchesRoute(screen)(targetScreen)),
    /** Dismisses the visible notice. If a pending request caused it, dismisses all notices about pending requests. */
    dismissVisible: Effect.suspend(() => {
      const shown = all.now().at(-1);
      return removeNoticesIf((one) => one === shown || (!one.text && !shown?.text));
    }),
  };
};
export type NoticeService = ReturnType<typeof makeNoticeService>;
