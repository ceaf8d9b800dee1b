import { utf8ToBytes } from '@noble/hashes/utils.js';
import { mapped, text } from './Codec';
import { segment } from './HttpRequest';

/** Control characters, invisible characters and text direction marks, which can make a program look like a PDF file. */
// biome-ignore lint/suspicious/noControlCharactersInRegex: the expression finds control characters on purpose
const control = /[\u0000-\u001f\u007f-\u009f\u00ad\u061c\u200b\u200e\u200f\u2028-\u202e\u2060-\u206f\ufeff]/g;

/** Removes invisible characters, which could disguise the type of a file. */
export const plainName = (name: string) => name.replace(control, '');

/** The name of a file in a record of the service. Invisible characters are removed when it is read. */
export const fileName = mapped(text, 'String', plainName, (name) => name);

/** Maximum length in UTF-8 bytes. File systems allow 255; the rest is for an id before and a number after the name. */
const longest = 200;
const shortened = (name: string) => {
  const [, stem = '', ending = ''] = /^(.*?)(\.[^.]{1,12})?$/su.exec(name) ?? [];
  const letters = [...stem].slice(0, longest);
  while (utf8ToBytes(letters.join('') + ending).length > longest) letters.pop();
  return letters.join('') + ending;
};

/** Turns a file name from the service into a name without folders that is safe to use on the device. */
export const safeFileName = (name: string) => {
  const last = plainName(name.split(/[/\\]/).pop() ?? '');
  return /^\.{0,2}$/.test(last) ? 'file' : shortened(last);
};

/** The Content-Disposition header of an upload. Names beyond ASCII are also sent encoded, as `filename*`. */
export const contentDisposition = (name: string) => {
  const clean = plainName(name);
  const plain = clean.replace(/[^ -~]/gu, '_').replace(/["\\]/g, '\\$&');
  const quoted = `attachment; filename="${plain}"`;
  if (!/[^ -~]/.test(clean)) return quoted;
  const encoded = segment(clean).replace(/['()*]/g, (mark) => `%${mark.charCodeAt(0).toString(16)}`);
  return `${quoted}; filename*=UTF-8''${encoded}`;
};
