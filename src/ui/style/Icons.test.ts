import { readFileSync } from 'node:fs';
import { expect, test } from 'vitest';
import glyphs from '../../../assets/icons/glyphs.json';
import { Icons } from './Icons';

test.each([
  [0, '\ue638'],
  [4, '\ue64c'],
  [7, '\ue63c'],
  [15, '\ue695'],
  [16, '\ue638'],
  [-1, '\ue638'],
])('maps icon number %i of a user state to an icon, using the plain icon for unknown numbers', (key, character) => {
  expect(Icons.byKey(key)).toBe(character);
});

test('includes every icon in the built icon font', () => {
  const font = readFileSync('assets/fonts/icomoon.ttf');
  // The font's character table stores each character as a range whose first and last codes are equal.
  const isDrawn = (character: string) => {
    const range = Buffer.alloc(8);
    range.writeUInt32BE(character.charCodeAt(0), 0);
    range.writeUInt32BE(character.charCodeAt(0), 4);
    return font.includes(range);
  };
  expect(Object.entries(glyphs).filter(([, character]) => !isDrawn(character))).toEqual([]);
});
