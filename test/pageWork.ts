import { cdp } from 'vitest/browser';

export const paint = () => new Promise<void>((resolve) => requestAnimationFrame(() => setTimeout(resolve)));

/** The work of the page in ms, down to the paint: scripts, styles and layout too. */
const total = async () => {
  await cdp().send('Performance.enable');
  const { metrics } = await cdp().send('Performance.getMetrics');
  return metrics.find(({ name }) => name === 'TaskDuration')!.value * 1000;
};
export const steps = 5;
export const during = async (step: () => void) => {
  const before = await total();
  for (let i = 0; i < steps; i++) {
    step();
    await paint();
    await paint();
  }
  return ((await total()) - before) / steps;
};
/** What one step costs above a page at rest. */
export const work = async (step: () => void) => (await during(step)) - (await during(() => {}));

/** Goes on through the longest list of the page, or of one part of it, ten rows at a time. */
export const scrolling = (part = 'body') => {
  let list: HTMLElement | undefined;
  return () => {
    list ??= [...document.querySelectorAll<HTMLElement>(`${part} *`)]
      .filter((view) => getComputedStyle(view).overflowY === 'auto')
      .sort((a, b) => b.scrollHeight - a.scrollHeight)[0]!;
    list.scrollTop = (list.scrollTop + 480) % 40_000;
  };
};
