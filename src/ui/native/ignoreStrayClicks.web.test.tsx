import { expect, test } from 'vitest';
import { ignoreStrayClicks } from './ignoreStrayClicks';

const pressed: string[] = [];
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

test('a second click presses the same button or its neighbour, but nothing that has come in its place', () => {
  const stop = ignoreStrayClicks();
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
  stop();
});
