import { segment } from './HttpRequest';

// biome-ignore lint/suspicious/noControlCharactersInRegex: they are what must go
const control = /[\u0000-\u001f\u007f]/g;

/** A name from outside as the name of one file in a folder of ours. */
export const safeFileName = (name: string) => {
  const last = (name.split(/[/\\]/).pop() ?? '').replace(control, '');
  return /^\.{0,2}$/.test(last) ? 'file' : last;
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
