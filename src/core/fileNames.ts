import { utf8ToBytes } from '@noble/hashes/utils.js';
import { mapCodec, text } from './Codec';
import { encodeSegment } from './HttpRequest';

/** Control characters, invisible characters and text direction marks, which can make a program look like a PDF file. */
// biome-ignore lint/suspicious/noControlCharactersInRegex: the expression finds control characters on purpose
const invisibleChars = /[\u0000-\u001f\u007f-\u009f\u00ad\u061c\u200b\u200e\u200f\u2028-\u202e\u2060-\u206f\ufeff]/g;

/** Removes invisible characters, which could disguise the type of a file. */
export const stripInvisible = (name: string) => name.replace(invisibleChars, '');

/** The codec of file names that the service sends. Reading removes invisible characters. */
export const fileName = mapCodec(text, 'String', stripInvisible, (name) => name);

/** In UTF-8 bytes. File systems allow 255, but an id may be added before the name and a number after it. */
const maxNameBytes = 200;
const truncateName = (name: string) => {
  const [, stem = '', ending = ''] = /^(.*?)(\.[^.]{1,12})?$/su.exec(name) ?? [];
  const letters = [...stem].slice(0, maxNameBytes);
  while (utf8ToBytes(letters.join('') + ending).length > maxNameBytes) letters.pop();
  return letters.join('') + ending;
};

/**
 * Turns a file name from the service into a name without folders that is safe to use on the device. Replaces question
 * marks, because the library that opens files on iOS takes the name for a URL.
 */
export const toSafeFileName = (name: string) => {
  const last = stripInvisible(name.split(/[/\\]/).pop() ?? '').replace(/\?/g, '_');
  return /^\.{0,2}$/.test(last) ? 'file' : truncateName(last);
};

/** The Content-Disposition header of an upload. Non-ASCII names are also sent in encoded form, as `filename*`. */
export const contentDisposition = (name: string) => {
  const clean = stripInvisible(name);
  const plain = clean.replace(/[^ -~]/gu, '_').replace(/["\\]/g, '\\$&');
  const quoted = `attachment; filename="${plain}"`;
  if (!/[^ -~]/.test(clean)) return quoted;
  const encoded = encodeSegment(clean).replace(/['()*]/g, (mark) => `%${mark.charCodeAt(0).toString(16)}`);
  return `${quoted}; filename*=UTF-8''${encoded}`;
};
