import { expect, test } from 'vitest';
import { contentDisposition, fileName, toSafeFileName } from './fileNames';

test.each([
  ['Offer 2026.pdf', 'Offer 2026.pdf'],
  ['.gitignore', '.gitignore'],
  ['../../etc/passwd', 'passwd'],
  ['C:\\temp\\a.txt', 'a.txt'],
  ['a\u0000b\n.txt', 'ab.txt'],
  ['Really?.pdf', 'Really_.pdf'],
  ['invoice\u202efdp.exe', 'invoicefdp.exe'],
  [`${'ž'.repeat(300)}.tar.gz`, `${'ž'.repeat(98)}.gz`],
  ['..', 'file'],
  ['folder/', 'file'],
  ['', 'file'],
])('stores a file named %j as %j', (name, stored) => expect(toSafeFileName(name)).toBe(stored));

test.each([
  ['photo\u202egpj.apk', 'photogpj.apk'],
  ['a\u200b\u2066b\u2069.txt\ufeff', 'ab.txt'],
  ['Žádost 🧑‍🌾 (1)/ثبت.pdf', 'Žádost 🧑‍🌾 (1)/ثبت.pdf'],
])('shows the file name %j as %j', (name, shown) => expect(fileName.read(name)).toBe(shown));

test.each([
  ['a.txt', 'attachment; filename="a.txt"'],
  ['my "best"\r\nX-Evil: 1.txt', 'attachment; filename="my \\"best\\"X-Evil: 1.txt"'],
  ['žádost (1).pdf', `attachment; filename="__dost (1).pdf"; filename*=UTF-8''%C5%BE%C3%A1dost%20%281%29.pdf`],
])('sends the file name %j as the header %j', (name, header) => expect(contentDisposition(name)).toBe(header));
