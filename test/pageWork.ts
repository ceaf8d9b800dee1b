import { cdp } from 'vitest/browser';

/** Resolves after the next paint. */
export const waitForPaint = () => new Promise<void>((resolve) => requestAnimationFrame(() => setTimeout(resolve)));

/** The total time (ms) that the page has been busy, including scripts, styles, layout and painting. */
const getTotalWorkMs = async () => {
  await cdp().send('Performance.enable');
  const { metrics } = await cdp().send('Performance.getMetrics');
  return metrics.find(({ name }) => name === 'TaskDuration')!.value * 1000;
};
export const stepCount = 5;
/** The average time (ms) that the page is busy during a step, including the paint after it. */
export const measureStepMs = async (step: () => void) => {
  const before = await getTotalWorkMs();
  for (let i = 0; i < stepCount; i++) {
    step();
    await waitForPaint();
    await waitForPaint();
  }
  return ((await getTotalWorkMs()) - before) / stepCount;
};
/** The average time (ms) that a step keeps the page busy, without the time that an idle page is busy anyway. */
export const measureStepWorkMs = async (step: () => void) =>
  (await measureStepMs(step)) - (await measureStepMs(() => {}));

/** Creates a step that scrolls the longest list within the element `selector` (a CSS selector) by 480 pixels. */
export const makeScrollStep = (selector = 'body') => {
  let list: HTMLElement | undefined;
  return () => {
    list ??= [...document.querySelectorAll<HTMLElement>(`${selector} *`)]
      .filter((view) => getComputedStyle(view).overflowY === 'auto')
      .sort((a, b) => b.scrollHeight - a.scrollHeight)[0]!;
    list.scrollTop = (list.scrollTop + 480) % 40_000;
  };
};
