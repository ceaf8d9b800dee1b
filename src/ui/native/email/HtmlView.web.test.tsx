import { useState } from 'react';
import { Button, ScrollView, View } from 'react-native';
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { openServer } from '../../../../standin/client';
import { mount } from '../../../../test/mount';
import { Effect } from '../../../effect';
import { HtmlFrame } from './HtmlFrame';
import { HtmlView } from './HtmlView';
import { getInlineImageIds, makeHtmlPage } from './htmlPage';

const none = new Map<string, string>();
const show = (html: string, images = none) => {
  const links: string[] = [];
  mount(
    <ScrollView>
      <HtmlView html={html} images={images} onLink={(url) => Effect.sync(() => void links.push(url))} />
    </ScrollView>,
  );
  return links;
};
const frame = () => document.querySelector('iframe')!;
const eventually = <T,>(value: () => T) => expect.poll(value, { timeout: 30_000 });
const height = () => eventually(() => frame().clientHeight);
const soon = () => new Promise((done) => setTimeout(done, 300));

test('reports the URL of a pressed link without opening it', async () => {
  const links = show(
    '<form action="https://a.example"><a href="https://b.example/?b=1&amp;c=2"><b>shop</b></a></form>',
  );
  const shop = page.frameLocator(page.getByTitle('E-mail')).getByText('shop');
  await shop.click();
  await shop.click({ button: 'middle' });
  await shop.click({ modifiers: ['Control'] });
  await eventually(() => links).toEqual(Array(2).fill('https://b.example/?b=1&c=2'));
});

test('makes the view as tall as the e-mail', async () => {
  show('<body style="margin: 0"><div style="height: 1000px">x</div>');
  await height().toBe(1015);
  // The content is twice as wide as the view and cannot wrap, so it is shown at half its size.
  show('<body style="margin: 0; padding: 0"><div style="height: 1000px; border-left: 780px solid; width: 0"></div>');
  await height().toBe(515);
  show('<div style="height: 1000000px">x</div>');
  await height().toBe(20_000);
  // Content as tall as the view must not make the view grow.
  show('<body style="margin: 0; height: 100%"><div style="height: 100vh">x</div>');
  await soon();
  expect(frame().clientHeight).toBeLessThan(100);
});

const picture = (height: number, width = 9) =>
  `data:image/svg+xml,${encodeURIComponent(`<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}"/>`)}`;

const letters = 'x'.repeat(100); // 600 pixels wide
const words = 'xxx '.repeat(25);
const photo = `<img src="${picture(4000, 3000)}" style="display: block">`;
const layout = '<table width="780" cellspacing="0" cellpadding="0"><tr><td width="780">';
/** Ten cells that cannot be narrower than 78 pixels. */
const sheet = `<table cellspacing="0"><tr>${'<td style="border: solid; border-width: 50px 37px; padding: 0 2px"></td>'.repeat(10)}</table>`;
const mail = (html: string) =>
  `<body style="margin: 0; padding: 0; font: 10px/20px monospace"><div style="height: 100px">Hello</div>${html}`;

test.each([
  ['a photo', photo, 520],
  ['a photo in a table', layout + photo, 520],
  [
    'a photo with a maximum width',
    photo.replace('style="', 'width="3000" height="4000" style="max-width: 100%; '),
    520,
  ],
  ['a photo in right-to-left content', `<div dir="rtl">${photo}</div>`, 520],
  [
    'an image used as a horizontal line',
    `<img src="${picture(1, 1)}" width="780" height="2" style="display: block">`,
    1,
  ],
  [
    'an image that fails to load',
    `${layout}<img src="data:image/x" width="780" height="200" style="display: block">${words}`,
    140,
  ],
  ['a long word', letters, 40],
  ['a long word in a table', layout + letters, 40],
  ['preformatted text', `<pre style="margin: 0; font: inherit">${words}</pre>`, 40],
  ['text with white-space: nowrap', `<style>p { white-space: nowrap; margin: 0 }</style><p>${words}</p>`, 40],
  ['a table designed for a desktop', `<style>td { min-width: 780px !important }</style>${layout}${words}`, 40],
  ['a table with clipped overflow', `<div style="overflow: hidden">${layout}${words}</table></div>`, 40],
  [
    'a width marked as !important',
    `<div style="width: 780px !important; min-width: 780px !important">${words}</div>`,
    40,
  ],
  ['a pasted spreadsheet', sheet, 50],
  ['a pasted spreadsheet in a table', `${layout}<div style="height: 100px"></div>${sheet}`, 150],
  [
    'a table in a table that is scaled down',
    `${sheet.replace('</table>', '')}<tr><td colspan="10" style="padding: 0"><table width="780" cellspacing="0" cellpadding="0"><td>${words}</table></table>`,
    (100 + 20) / 2,
  ],
  [
    'an invisible image as wide as a desktop',
    `${layout}${words}<img src="${picture(1, 1)}" width="780" height="0" style="display: block">`,
    40,
  ],
  [
    'text that an indent moves to the right',
    ['margin: 0 0 0 380px', 'padding-left: 380px', 'text-indent: 380px']
      .map((indent) => `<div style="${indent}">xxx xxx xxx xxx</div>`)
      .join(''),
    3 * 20,
  ],
  [
    'text beside a wide image, on a page whose width is marked as !important',
    `<style>html { width: 100% !important }</style><img src="${picture(40, 780)}" style="float: left"><div style="overflow: hidden">${words}</div>`,
    20 + 40,
  ],
  [
    'text beside a wide image, in a flex row designed for a desktop',
    `<div style="display: flex; width: 780px"><img src="${picture(40, 390)}" width="390" style="flex: none"><div style="flex: 1; overflow: hidden">${words}</div></div>`,
    40 + 2 * 20,
  ],
  [
    'text beside an image, in a table as wide as a phone',
    `<style>table { width: 780px } @media (max-width: 600px) { table { width: 390px !important } }</style><table cellspacing="0" cellpadding="0" style="table-layout: fixed"><td width="400"><img src="${picture(40, 400)}" width="400" style="display: block"><td style="overflow: hidden">${words}</table>`,
    3 * 20,
  ],
  [
    'numbers in a spreadsheet with narrow columns',
    `<table cellspacing="0" style="font-family: Courier New, monospace">${'<td>12.50</td>'.repeat(13)}</table>`,
    20,
  ],
  ['text hidden far to the right', `<div style="position: absolute; left: 5000px">x</div>${words}`, 40],
  [
    'a flex row with fixed widths',
    `<div style="display: flex; width: 780px">${`<div style="flex: 0 0 390px">${words}</div>`.repeat(2)}</div>`,
    2 * 40,
  ],
  [
    'a grid with fixed widths',
    `<style>p { display: grid; grid-template-columns: 390px 390px; margin: 0 }</style><p><b>xxx</b><b>xxx xxx</b></p>`,
    20,
  ],
  [
    'columns with wide padding',
    `<table cellspacing="0" cellpadding="0">${`<td><table cellspacing="0"><td style="padding: 0 20px">${'x'.repeat(13)}</table></td>`.repeat(4)}</table>`,
    20,
  ],
  [
    'a spreadsheet with mostly empty columns',
    `<table cellspacing="0" cellpadding="0" width="3300">${`<td width="66">xxxxx</td>${'<td width="66"></td>'.repeat(9)}`.repeat(5)}</table>`,
    20,
  ],
  [
    'absolutely positioned text',
    `<div style="position: relative; width: 780px; height: 9px">${[0, 20, 40]
      .map((top) => `<span style="position: absolute; left: ${top * 10}px; top: ${top}px">xxx</span>`)
      .join('')}</div>xxx`,
    4 * 20,
  ],
  [
    'a link that looks like a button',
    `${layout}<a style="padding: 10px 0; background: red">${words}</a><br>xxx`,
    2 * (1.15 * 10 + 2 * 10) + 20,
  ],
  [
    'cells without room in a table with fixed columns',
    `<table cellspacing="0" cellpadding="0" style="table-layout: fixed; width: 100%"><td width="450">xxx${'<td style="overflow: hidden">xxx'.repeat(5)}</table>`,
    20,
  ],
  ['a link with padding', `${layout}<a style="padding: 10px 0">${words}</a><br>xxx`, 3 * 20],
  [
    'code with a background',
    `${layout}<div style="overflow: hidden"><code style="padding: 6px; background: #eee">${'xxx<br>'.repeat(4)}</code></div>`,
    4 * 20,
  ],
  [
    'collapsed text beside a wide image',
    `<div style="display: flex"><img src="${picture(40, 780)}" width="780" style="flex: none"><div style="flex: 1; overflow: hidden"><div style="height: 0; overflow: hidden">${words}</div>${words}</div></div>`,
    20 + 2 * 20,
  ],
  [
    'truncated names in a grid',
    `<div style="display: grid; grid-template-columns: 400px repeat(3, minmax(0, 1fr))"><div>xxx</div>${`<div style="overflow: hidden">${'x'.repeat(24)}</div>`.repeat(3)}</div>`,
    4 * 20,
  ],
  [
    'text in a grid with columns as wide as a phone',
    `<div style="display: grid; grid-template-columns: 400px 1fr 400px">${'<div style="grid-row: 1; overflow: hidden">xxx</div>'.repeat(3)}</div>`,
    3 * 20,
  ],
  ['a page as tall as its view', '<style>html, body { height: 100% !important }</style>', 0],
  ['nested quotes', `${'<blockquote>'.repeat(7)}xxx xxx xxx xxx xxx xxx xxx xxx xxx xxx`, 20 + 2 * 10],
])('keeps the text size with %s', async (_, html, tall) => {
  show(mail(html));
  await height().toBe(100 + tall + 15);
});

test.each(['relative; left: 3px', 'absolute'])(
  'shows the last cell of a wide spreadsheet whose content has "position: %s"',
  async (position) => {
    const cell = `<td><div style="position: ${position}"><a href="https://b.example/">shop</a></div>`;
    const columns = '<col width="100">'.repeat(20);
    const links = show(
      `<table style="table-layout: fixed; width: 0"><colgroup>${columns}</colgroup><tr>${cell.repeat(20)}</table>`,
    );
    await page.frameLocator(page.getByTitle('E-mail')).getByText('shop').last().click();
    await eventually(() => links).toHaveLength(1);
  },
);

test('grows when a press opens hidden details', async () => {
  show(mail('<details><summary>More</summary>xxx</details>'));
  await height().toBe(135);
  await page.frameLocator(page.getByTitle('E-mail')).getByText('More').click();
  await height().toBe(155);
});

test('restores the layout after the phone was rotated and rotated back', async () => {
  show(mail(sheet));
  await height().toBe(165);
  await page.viewport(844, 390);
  await height().toBe(215);
  await page.viewport(390, 700);
  await height().toBe(165);
});

const html = '<img src="cid:a&amp;b%40c"><img src="cid:a">';
const large = picture(400) + '%20'.repeat(400_000); // sent to the page in several parts
const Growing = () => {
  const [images, setImages] = useState(new Map([['a&b@c', picture(200)]]));
  return (
    <ScrollView>
      <HtmlView html={html} images={images} />
      <Button title="More" onPress={() => setImages(new Map([...images, ['a', large]]))} />
    </ScrollView>
  );
};
test('inserts inline images when they arrive, without replacing the frame', async () => {
  expect(getInlineImageIds(html)).toEqual(new Set(['a&b@c', 'a']));
  mount(<Growing />);
  await height().toBeGreaterThan(200);
  const onMessage = vi.fn();
  addEventListener('message', ({ data }) => onMessage(data));
  await page.getByText('More').click();
  await height().toBeGreaterThan(400);
  expect(onMessage).not.toHaveBeenCalledWith('{"listens":true}'); // a new page would send this message again
});

const Late = ({ html }: { readonly html: string }) => {
  const [images, setImages] = useState(none);
  return (
    <ScrollView>
      <Button title="More" onPress={() => setImages(new Map([['a', picture(100)]]))} />
      <HtmlView html={mail(html)} images={images} />
    </ScrollView>
  );
};
test.each([
  ['an image as tall as the content above', '<img src="cid:a" style="display: block">', 0, 100],
  [
    'a hidden image below an element as tall as the view',
    '<div style="height: 100vh"></div><img src="cid:a" hidden>',
    0,
    0,
  ],
  [
    'a hidden image in a page as tall as the view',
    '<style>html { min-height: 100% }</style><img src="cid:a" hidden>',
    0,
    0,
  ],
])('%s adds only its own height to the view when it arrives late', async (_, html, before, after) => {
  mount(<Late html={html} />);
  await height().toBe(115 + before);
  await soon();
  await page.getByText('More').click();
  await soon();
  await height().toBe(115 + after);
});

test('blocks scripts that the cleaning missed, and does not treat a paragraph with `href` as a link', async () => {
  const heard: string[] = [];
  const evil = 'parent.postMessage(`evil`, `*`)';
  mount(
    <View style={{ flex: 1 }}>
      <HtmlFrame
        ref={null}
        scrolls
        page={`${makeHtmlPage('')}<script>${evil}</script><img src="x" onerror="${evil}"><p href="#">x</p>`}
        onMessage={(text) => heard.push(text)}
      />
    </View>,
  );
  await eventually(() => heard.length).toBeGreaterThan(0);
  await page.frameLocator(page.getByTitle('E-mail')).getByText('x').click();
  await soon();
  expect(heard).not.toContain('evil');
  expect(heard).not.toContain('{}');
  expect(frame().contentDocument).toBeNull();
});

test('loads the remote images of img tags, but none that styles refer to', async () => {
  const server = await openServer();
  const site = server.url.replace('http:', '');
  const ways = [
    `url(http:${site}/x)`,
    `url(${site}/x)`,
    `u\\72l("http:${site}/x")`,
    `url("\\68 ttp:${site}/x")`,
    `url("\\68\\74\\74p\\:${site}/x")`,
    `url("ht\ttp:${site}/x")`,
    `url("ht\\9 tp:${site}/x")`,
    `url("ht\\\ntp:${site}/x")`,
    `url("hthttp:tp:${site}/x")`,
    `url(" HTTP:${site}/x`,
    `image-set("http:${site}/x" 1x)`,
    `-webkit-image-set(url(http:${site}/x) 1x)`,
    `var(--x); --x: url(http:${site}/x)`,
  ].map((way, at) => way.replace('/x', `/${at}`));
  const rules = ways.map((way, at) => `a[href*="token=a"] ~ .w${at} { background-image: ${way} }`);
  const shown = ways.map((way, at) => {
    const attribute = way.replace(/"/g, '&quot;');
    const hidden = attribute.replace(/[hu:]/g, (letter) => `&#${letter.charCodeAt(0)};`);
    return `<p class="w${at}">x</p><p style="background: ${attribute}">x</p><p style="background: ${hidden}">x</p>`;
  });
  show(`<style>@import "http:${site}/x";</style>${rules.map((rule) => `<style>${rule}</style>`).join('')}
    <a href="https://b.example/?token=a">b</a>${shown.join('')}<table background="http:${site}/x"><tr><td>x</table>
    <img src="http:${site}/picture">`);
  const asked = async () => (await server.requests()).map(({ path }) => path);
  await eventually(asked).toContain('/picture');
  await soon();
  expect(await asked()).toEqual(['/picture']);
  await server.kill();
});
