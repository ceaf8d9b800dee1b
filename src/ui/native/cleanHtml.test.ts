import { expect, test } from 'vitest';
import { cleanHtml } from './cleanHtml';

test.each([
  ['text, tables and images stay', '<p align=left>1 &lt; 2</p>', '<p align="left">1 &lt; 2</p>'],
  [
    'styles stay',
    '<STYLE media="print"><!-- p > a {} --></STYLE >x',
    '<style media="print"><!-- p > a {} --></style>x',
  ],
  [
    'names, signs and pictures in styles stay',
    `<b style="font: 9px &quot;Segoe UI&quot;; background: url(cid:a&amp;b)">x</b><style>.sm\\:w { content: "\\201C" }</style>`,
    `<b style="font: 9px &quot;Segoe UI&quot;; background: url(cid:a&amp;b)">x</b><style>.sm\\:w { content: "\\201C" }</style>`,
  ],
  ['unknown tags go, their text stays', '<o:p>Hi</o:p><form action="/x"><b>you</b></form>', 'Hi<b>you</b>'],
  ['scripts go with their text', 'a<script>"<b>"</script x>b<SCRIPT/x>1', 'ab'],
  ['an end tag in a text is no end', '<title></b></title><textarea><script></textarea>x', 'x'],
  ['comments go', 'a<!--[if mso]><p><![endif]-->b<!-->c<!---->d<![if !mso]>e<?xml a?>f</ >g', 'abcdefg'],
  ['handlers go', '<img src="cid:1" onerror=a() oNLoad="b()"/onclick=c()>', '<img src="cid:1">'],
  [
    'quotes do not end a value early',
    `<a title='"><script>' x="'>">y</a>`,
    '<a title="&quot;&gt;&lt;script&gt;">y</a>',
  ],
  [
    'addresses that run or look around go',
    '<a href="javascript:a()">x</a><img src="file:///etc/passwd">',
    '<a>x</a><img>',
  ],
  ['hidden addresses go', '<a href="java&#115;cript:a()">x</a><a href="\x01javascript:a()">y</a>', '<a>x</a><a>y</a>'],
  ['refreshes, bases and sheets go', '<meta http-equiv=refresh content="0;url=//x"><base href=//x><link href=//x>', ''],
  ['frames go', '<iframe srcdoc="<script>"></iframe><object data=x>y</object><embed src=x>', 'y'],
  ['no foreign markup', '<svg><style><img src=x onerror=a()></style></svg>', '<style><img src=x onerror=a()></style>'],
  ['an unfinished tag shows nothing', 'a<b title="', 'a'],
  ['a lone sign is text', 'a < b <3', 'a &lt; b &lt;3'],
])('%s', (_, html, clean) => {
  expect(cleanHtml(html)).toBe(clean);
  expect(cleanHtml(clean)).toBe(clean);
});

// Who reads on from each sign to the end would be busy until the test's time is up.
test.each(['<a ', '<a b="', '<!--', '<script>', '</script', '<', '<a b = ', '<style>', ' / ', `<a b='"`])(
  'a text of nothing but "%s" is read once',
  (part) => {
    expect(cleanHtml(part.repeat(1_000_000))).not.toMatch(/<(?!style>)/);
  },
);
