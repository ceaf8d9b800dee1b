import { expect, test } from 'vitest';
import { cleanHtml } from './cleanHtml';

test.each([
  ['keeps text and harmless tags', '<p align=left>1 &lt; 2</p>', '<p align="left">1 &lt; 2</p>'],
  [
    'keeps style sheets',
    '<STYLE media="print"><!-- p > a {} --></STYLE >x',
    '<style media="print"><!-- p > a {} --></style>x',
  ],
  [
    'keeps font names, escaped characters and inline images in styles',
    `<b style="font: 9px &quot;Segoe UI&quot;; background: url(cid:a&amp;b)">x</b><style>.sm\\:w { content: "\\201C" }</style>`,
    `<b style="font: 9px &quot;Segoe UI&quot;; background: url(cid:a&amp;b)">x</b><style>.sm\\:w { content: "\\201C" }</style>`,
  ],
  ['removes unknown tags but keeps their text', '<o:p>Hi</o:p><form action="/x"><b>you</b></form>', 'Hi<b>you</b>'],
  ['removes scripts with their content', 'a<script>"<b>"</script x>b<SCRIPT/x>1', 'ab'],
  [
    'ignores other tags within elements that contain only text',
    '<title></b></title><textarea><script></textarea>x',
    'x',
  ],
  ['removes comments', 'a<!--[if mso]><p><![endif]-->b<!-->c<!---->d<![if !mso]>e<?xml a?>f</ >g', 'abcdefg'],
  ['removes event handlers', '<img src="cid:1" onerror=a() oNLoad="b()"/onclick=c()>', '<img src="cid:1">'],
  [
    'accepts the other kind of quotes within an attribute value',
    `<a title='"><script>' x="'>">y</a>`,
    '<a title="&quot;&gt;&lt;script&gt;">y</a>',
  ],
  [
    'removes URLs that run scripts or read files',
    '<a href="javascript:a()">x</a><img src="file:///etc/passwd">',
    '<a>x</a><img>',
  ],
  [
    'removes URLs with a disguised scheme',
    '<a href="java&#115;cript:a()">x</a><a href="\x01javascript:a()">y</a>',
    '<a>x</a><a>y</a>',
  ],
  [
    'removes refreshes, base URLs and linked style sheets',
    '<meta http-equiv=refresh content="0;url=//x"><base href=//x><link href=//x>',
    '',
  ],
  [
    'removes frames and embedded objects',
    '<iframe srcdoc="<script>"></iframe><object data=x>y</object><embed src=x>',
    'y',
  ],
  ['removes SVG tags', '<svg><style><img src=x onerror=a()></style></svg>', '<style><img src=x onerror=a()></style>'],
  ['removes an unfinished tag', 'a<b title="', 'a'],
  ['escapes a "<" that starts no tag', 'a < b <3', 'a &lt; b &lt;3'],
])('%s', (_, html, clean) => {
  expect(cleanHtml(html)).toBe(clean);
  expect(cleanHtml(clean)).toBe(clean);
});

// If the time grew with the square of the length, these texts would exceed the time limit of the test.
test.each(['<a ', '<a b="', '<!--', '<script>', '</script', '<', '<a b = ', '<style>', ' / ', `<a b='"`])(
  'cleans a text that consists only of "%s" in linear time',
  (part) => {
    expect(cleanHtml(part.repeat(1_000_000))).not.toMatch(/<(?!style>)/);
  },
);
