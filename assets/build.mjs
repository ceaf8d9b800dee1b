// Builds the icon font and the app's images from SVG files: npm run icons
import { readFileSync, writeFileSync } from 'node:fs';
import { chromium } from 'playwright-core';
import svg2ttf from 'svg2ttf';
import svgpath from 'svgpath';

const toUrl = (path) => new URL(path, import.meta.url);
const readText = (path) => readFileSync(toUrl(path), 'utf8');

// Icons are drawn in a square of 256 units, which becomes one em. The descent lowers icons to align them with capitals.
const em = 1024;
const descent = -144;
const toFontPath = (path) =>
  svgpath(path)
    .scale(4, -4)
    .translate(0, em + descent)
    .toString();

const glyphs = Object.entries(JSON.parse(readText('icons/glyphs.json'))).map(([name, character]) => {
  const [, path] = readText(`icons/glyphs/${name}.svg`).match(/ d="([^"]+)"/);
  return `<glyph glyph-name="${name}" unicode="&#${character.codePointAt(0)};" d="${toFontPath(path)}"/>`;
});
// Android centres text by the bounds of all glyphs in the font. The glyph for unknown characters fills the whole em, so
// that these bounds do not depend on the icons.
const missingGlyph = toFontPath('M0,0H256V256H0ZM24,24V232H232V24Z');
const font = `<svg xmlns="http://www.w3.org/2000/svg"><defs><font id="icomoon" horiz-adv-x="${em}">
<font-face font-family="icomoon" units-per-em="${em}" ascent="${em + descent}" descent="${descent}"/>
<missing-glyph d="${missingGlyph}"/>${glyphs.join('')}</font></defs></svg>`;
const { buffer } = svg2ttf(font, {
  ts: 0, // a fixed timestamp, so that unchanged icons produce an identical file
  copyright: 'Icons: Phosphor Icons, MIT License, Copyright (c) 2023 Phosphor Icons',
  description: 'The icons of the Quelvan app',
  url: 'https://phosphoricons.com',
});
writeFileSync(toUrl('fonts/icomoon.ttf'), buffer);

/** The images by name, each with its width in points and the pixel densities to create. */
const images = [
  ['app128px', 128, [1, 2, 3]],
  ['app128px-dev', 128, [1, 2, 3]],
  ['placeholder', 64, [1, 2, 3]],
  ['app-icon', 1024, [1]],
];
const browser = await chromium.launch({ executablePath: process.env.CHROMIUM ?? '/usr/bin/chromium' });
for (const [name, size, densities] of images) {
  for (const density of densities) {
    const page = await browser.newPage({ viewport: { width: size, height: size }, deviceScaleFactor: density });
    await page.setContent(`<style>body { margin: 0 } svg { display: block }</style>${readText(`images/${name}.svg`)}`);
    const png = await page.screenshot({ omitBackground: true });
    writeFileSync(toUrl(`icons/${name}${density === 1 ? '' : `@${density}x`}.png`), png);
    await page.close();
  }
}
await browser.close();
