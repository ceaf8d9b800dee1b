import type { ReactElement } from 'react';
import { arrowSteps } from '../accessibility/arrowSteps';

/**
 * Lets the Tab key stop at a list of texts, such as a chat, so that the arrow keys can scroll the list. In other lists,
 * the key stops only at rows, but the list itself can take the focus when its focused row is removed.
 */
export const getListKeyboardProps = (isTextList: boolean) => ({
  role: 'group',
  tabIndex: isTextList ? 0 : -1,
  'data-list': true,
});

// Makes a row as wide as the list. In a plain block, a button is only as wide as its text.
const asWide = { display: 'flex', flexDirection: 'column' } as const;

/** Marks a row, so that keyboard navigation finds it. Calls `onTouch` when the user presses or focuses the row. */
export const markRow = (drawn: ReactElement, onTouch: () => void) => (
  <div data-row style={asWide} onPointerDown={onTouch} onFocusCapture={onTouch}>
    {drawn}
  </div>
);

// The Tab key stops at one row of each list, and at the elements in that row. The arrow keys move to other rows. When
// the focused row is removed, the next one takes the focus. All listeners are on the page, not on the rows, which come
// and go while the list scrolls.

const listSelector = '[data-list]';
const inputSelector = 'input, textarea';
const selectedSelector = '[role="radio"][aria-checked="true"]';
const focusableSelector = `:is([tabindex="0"], ${inputSelector})`;

export const getFocusedInput = () => document.activeElement?.closest(inputSelector);

const rowOf = (element: Element) => element.closest<HTMLElement>('[data-row]');
/** The distance of a row from the start of its list, in pixels. Negative for an unused view that is kept for later. */
const getRowOffset = (row: HTMLElement) => {
  const list = row.closest(listSelector)!;
  return Math.round(row.getBoundingClientRect().top - list.getBoundingClientRect().top + list.scrollTop);
};
const getFocusableRows = (list: Element) =>
  [...list.querySelectorAll<HTMLElement>('[data-row]')]
    .filter((row) => row.querySelector(focusableSelector) && getRowOffset(row) >= 0)
    .sort((a, b) => getRowOffset(a) - getRowOffset(b));
/** The rows that are at least partly visible. */
const getVisibleRows = (list: Element, rows: readonly HTMLElement[]) => {
  const view = list.getBoundingClientRect();
  return rows.filter((row) => {
    const { top, bottom } = row.getBoundingClientRect();
    return bottom > view.top && top < view.bottom;
  });
};
const focusRow = (row?: Element) => row?.querySelector<HTMLElement>(focusableSelector)?.focus({ preventScroll: true });

/** For each list, the row that last had the focus. */
const lastFocused = new WeakMap<Element, HTMLElement>();

/**
 * Returns the row where Tab stops: the last focused row if it is visible or still focused, otherwise the selected row
 * if it is visible, otherwise the first visible row, or with Shift+Tab (`back`) the last.
 */
const getTabStop = (list: Element, rows: readonly HTMLElement[], seen: readonly HTMLElement[], back: boolean) => {
  const last = lastFocused.get(list);
  const isThere = last && rows.includes(last) && (seen.includes(last) || last.contains(document.activeElement));
  return isThere ? last : (seen.find((row) => row.querySelector(selectedSelector)) ?? seen.at(back ? -1 : 0));
};
const getRowsToSkip = (back: boolean) =>
  [...document.querySelectorAll(listSelector)].flatMap((list) => {
    const rows = getFocusableRows(list);
    const seen = getVisibleRows(list, rows);
    if (seen.length === 0) return [];
    const stop = getTabStop(list, rows, seen, back);
    return rows.filter((row) => row !== stop);
  });

let skipped: readonly Element[] = [];
/** Makes the Tab key skip these rows, and no others. */
const skipOnlyRows = (rows: readonly Element[]) => {
  for (const row of skipped) row.toggleAttribute('inert', false);
  for (const row of rows) row.toggleAttribute('inert', true);
  skipped = rows;
};

const onTab = ({ shiftKey }: KeyboardEvent) => {
  skipOnlyRows(getRowsToSkip(shiftKey));
  setTimeout(() => skipOnlyRows([])); // after the browser has moved the focus
};

const onArrow = (event: KeyboardEvent, row: HTMLElement, step: number) => {
  const list = row.closest(listSelector)!;
  const rows = getFocusableRows(list);
  const seen = getVisibleRows(list, rows);
  const next = seen.includes(row) ? rows[rows.indexOf(row) + step] : seen.at(step > 0 ? 0 : -1);
  // A list of texts may have no other focusable row. The browser then scrolls the list.
  if (!next) return;
  event.preventDefault();
  focusRow(next);
  next.scrollIntoView({ block: 'nearest' });
};

type JumpTarget = (rowOffset: number, list: Element) => number;
/** Where each key moves the focus from a row at `rowOffset`. Positions are in pixels from the start of the list. */
const jumpTargets = new Map<string, JumpTarget>([
  ['Home', () => 0],
  ['End', (_, { scrollHeight }) => scrollHeight],
  ['PageUp', (place, { clientHeight }) => place - clientHeight],
  ['PageDown', (place, { clientHeight }) => place + clientHeight],
]);

const onJump = (event: KeyboardEvent, row: HTMLElement, getTarget: JumpTarget) => {
  event.preventDefault();
  const list = row.closest(listSelector)!;
  const from = getRowOffset(row);
  const to = Math.min(Math.max(getTarget(from, list), 0), list.scrollHeight);
  list.scrollTop += to - from;
  const distance = (other: HTMLElement) => Math.abs(getRowOffset(other) - to);
  /** Focuses the row nearest to the target. Retries for some frames, until the list has rendered the rows there. */
  const focusWhenRendered = (frames: number) => {
    const [next] = getVisibleRows(list, getFocusableRows(list)).sort((a, b) => distance(a) - distance(b));
    const isThere = next && distance(next) <= next.offsetHeight;
    if (!isThere && frames > 0) return requestAnimationFrame(() => focusWhenRendered(frames - 1));
    focusRow(next);
    next?.scrollIntoView({ block: 'nearest' });
  };
  focusWhenRendered(20);
};

addEventListener(
  'keydown',
  (event) => {
    skipOnlyRows([]);
    if (event.key === 'Tab') return onTab(event);
    const focused = document.activeElement!;
    const row = rowOf(focused);
    if (!row || event.altKey || event.ctrlKey || event.metaKey || focused.matches(inputSelector)) return;
    const [step, getTarget] = [arrowSteps.get(event.key), jumpTargets.get(event.key)];
    if (step) onArrow(event, row, step);
    else if (getTarget) onJump(event, row, getTarget);
  },
  true, // in the capture phase: `skipOnlyRows([])` must run for every key, but rows stop Enter from bubbling
);

const captureRow = (row: HTMLElement) => ({ row, text: row.textContent, offset: getRowOffset(row) });
let focusedRow: ReturnType<typeof captureRow> | undefined;

/**
 * When the focused row is removed, the list can move the row's view far away, to reuse it. The focus would move with
 * the view, so this observer moves the focus to the next row instead.
 */
const rowObserver = new MutationObserver(() => {
  const before = focusedRow!;
  if (!before.row.isConnected) return;
  focusedRow = captureRow(before.row);
  const { row, text, offset } = focusedRow;
  const list = row.closest(listSelector)!;
  const isSame = offset === before.offset || (text === before.text && offset >= 0);
  if (isSame || getVisibleRows(list, [row]).length > 0) return;
  const others = getFocusableRows(list).filter((other) => other !== row);
  focusRow(others.find((other) => getRowOffset(other) >= before.offset) ?? others.at(-1));
});
addEventListener('focusin', ({ target }) => {
  rowObserver.disconnect();
  const row = rowOf(target as Element);
  if (!row) return;
  const list = row.closest(listSelector)!;
  lastFocused.set(list, row);
  if ((target as Element).matches(inputSelector)) return;
  focusedRow = captureRow(row);
  rowObserver.observe(list, { subtree: true, childList: true, characterData: true, attributeFilter: ['style'] });
});
