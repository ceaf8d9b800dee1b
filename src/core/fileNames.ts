import { utf8ToBytes } from '@noble/hashes/utils.js';
import { segment } from './HttpRequest';

/** Also the marks that turn the direction of writing: "exe.pdf" can be a program with them. */
// biome-ignore lint/suspicious/noControlCharactersInRegex: they are what must go
const control = /[\u0000-\u001f\u007f\u061c\u200e\u200f\u202a-\u202e\u2066-\u2069]/g;

/** Phones take 255 bytes; this leaves room for an id before the name and a number behind it. */
const longest = 200;
const shortened = (name: string) => {
  const [, stem = '', ending = ''] = /^(.*?)(\.[^.]{1,12})?$/su.exec(name) ?? [];
  const letters = [...stem].slice(0, longest);
  while (utf8ToBytes(letters.join('') + ending).length > longest) letters.pop();
  return letters.join('') + ending;
};

/** A name from outside as the name of one file in a folder of ours. */
export const safeFileName = (name: string) => {
  const last = (name.split(/[/\\]/).pop() ?? '').replace(control, '');
  return /^\.{0,2}$/.test(last) ? 'file' : shortened(last);
};

/** Names beyond ASCII travel a second time, encoded, for those who can read them. */
export const contentDisposition = (name: string) => {
  const clean = name.replace(control, '');
  const plain = clean.replace(/[^ -~]/gu, '_').replace(/["\\]/g, '\\$&');
  const quoted = `attachment; filename="${plain}"`;
  if (!/[^ -~]/.test(clean)) return quoted;
  const encoded = segment(clean).replace(/['()*]/g, (mark) => `%${mark.charCodeAt(0).toString(16)}`);
  return `${quoted}; filename*=UTF-8''${encoded}`;
};
