import { beforeEach, expect, onTestFinished, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { ignoreStrayClicks } from './ignoreStrayClicks';

const pressed: string[] = [];
beforeEach(() => {
  pressed.length = 0;
  onTestFinished(ignoreStrayClicks());
});
const button = (name: string) => {
  const made = document.createElement('button');
  made.tabIndex = 0;
  made.textContent = name;
  made.onclick = () => pressed.push(name);
  return made;
};
const click = (target: Element, detail: number) => {
  const { x, y } = target.getBoundingClientRect();
  target.dispatchEvent(new MouseEvent('click', { detail, clientX: x + 5, clientY: y + 5, bubbles: true }));
};

test('ignores the second click of a double click only if a different button has replaced the clicked one', () => {
  const [row, neighbour, back] = [button('Row'), button('Neighbour'), button('Back')];
  document.body.replaceChildren(row, neighbour, back);
  click(row, 1);
  click(neighbour, 2);
  click(back, 1);
  const [remove, backAgain] = [button('Remove'), button('Back')];
  document.body.replaceChildren(button('Row'), button('Neighbour'), backAgain);
  click(backAgain, 2);
  click(backAgain, 1);
  document.body.replaceChildren(button('Row'), button('Neighbour'), remove);
  click(remove, 2);
  expect(pressed).toEqual(['Row', 'Neighbour', 'Back', 'Back', 'Back']);
  click(remove, 1);
  expect(pressed.at(-1)).toBe('Remove');
});

test('lets a held key press a button only once, and ignores the key if the button has moved the focus', async () => {
  const [hold, decline, text] = [button('Hold'), button('Decline'), document.createElement('textarea')];
  text.value = 'Half';
  decline.addEventListener('click', () => text.focus());
  document.body.replaceChildren(hold, decline, text);
  for (const target of [hold, decline]) {
    target.focus();
    await userEvent.keyboard('{Enter>9/}');
  }
  expect([...pressed, text.value]).toEqual(['Hold', 'Decline', 'Half']);

  text.setSelectionRange(4, 4);
  await userEvent.keyboard('{Enter>3/}{ >3/}{a>3/}{Backspace>2/}');
  expect(text.value).toBe('Half\n\n\n   a');
});

test('does not let the space bar press a button that gets the focus while the key is held down', async () => {
  const [first, next] = [button('First'), button('Next')];
  document.body.replaceChildren(first, next);
  first.addEventListener('keydown', () => next.focus());
  first.focus();
  await userEvent.keyboard('{ >5/}');
  expect(pressed).toEqual([]);
});
