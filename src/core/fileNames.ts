import { utf8ToBytes } from '@noble/hashes/utils.js';
import { mapped, text } from './Codec';
import { segment } from './HttpRequest';

/** Also what nobody sees, and the marks that turn the direction of writing: "exe.pdf" can be a program with them. */
// biome-ignore lint/suspicious/noControlCharactersInRegex: they are what must go
const control = /[\u0000-\u001f\u007f-\u009f\u00ad\u061c\u200b\u200e\u200f\u2028-\u202e\u2060-\u206f\ufeff]/g;

/** A name as it is shown: what it seems to be is what it is. */
export const plainName = (name: string) => name.replace(control, '');

/** A file's name from outside. */
export const fileName = mapped(text, 'String', plainName, (name) => name);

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
  const last = plainName(name.split(/[/\\]/).pop() ?? '');
  return /^\.{0,2}$/.test(last) ? 'file' : shortened(last);
};

/** Names beyond ASCII travel a second time, encoded, for those who can read them. */
export const contentDisposition = (name: string) => {
  const clean = plainName(name);
  const plain = clean.replace(/[^ -~]/gu, '_').replace(/["\\]/g, '\\$&');
  const quoted = `attachment; filename="${plain}"`;
  if (!/[^ -~]/.test(clean)) return quoted;
  const encoded = segment(clean).replace(/['()*]/g, (mark) => `%${mark.charCodeAt(0).toString(16)}`);
  return `${quoted}; filename*=UTF-8''${encoded}`;
};
