import { sha256 } from '@noble/hashes/sha2.js';
import { utf8ToBytes } from '@noble/hashes/utils.js';
import type { Ref } from 'react';
import { Base64Url } from '../../effect';
import { systemFont } from '../style/systemFont';
import { cleanHtml } from './cleanHtml';

/** What the page tells the view that shows it, as JSON. Once it listens, it can be told inline images. */
export type PageMessage =
  { readonly listens: true } | { readonly height: number } | { readonly loaded: true } | { readonly link: string };
/** An inline image for the page, as JSON: its content id and its address. */
export type PageImage = readonly [contentId: string, address: string];

export interface PageControls {
  readonly postMessage: (text: string) => void;
}
/** What phones and browsers show a page with. */
export interface PageFrame {
  readonly ref: Ref<PageControls>;
  readonly page: string;
  readonly scrolls: boolean;
  readonly onMessage: (text: string) => void;
}

/** Outweighs whatever the style sheets of e-mails say. */
const own = ':not(#_):not(#_)';

/**
 * Quotes in quotes leave room for their text, and no page is as tall as its view. All below the empty line is for pages
 * that are wider than their view: the script marks them with `data-narrow`, and what is in them with the properties.
 */
const sheet = `
  html { transform-origin: 0 0 }
  body { box-sizing: border-box; padding-left: 8px; font-family: ${systemFont} }
  html${own}, body${own} { height: auto !important; min-height: 0 !important }
  blockquote:where(:not([style*=border])) {
    margin-left: 0; margin-right: 0; padding-inline-start: 8px; border-inline-start: 1px solid #bbb;
  }

  [data-narrow] *${own} { text-wrap: wrap !important; overflow-wrap: break-word !important }
  [data-narrow] pre${own} { white-space: pre-wrap !important }
  [data-narrow] blockquote${own} { margin-inline-start: 0 !important; padding-inline-start: 8px !important }
  [data-narrow] [style*="--indent"]${own} { margin-left: 25% !important }
  [data-narrow] [nowrap]${own}, [data-narrow] [style*=nowrap]${own} { white-space: normal !important }
  [data-narrow] [style*="--long"]${own} { word-break: break-word !important }
  /* A column of links keeps some width. */
  [data-narrow] [style*="--long"]::before { content: ''; float: left; width: 9em }

  [style*="--wide"]${own} {
    width: auto !important; min-width: 0 !important; max-width: calc(var(--wide) * 1.05px) !important;
    box-sizing: border-box !important; table-layout: auto !important;
  }
  [style*="--wide"]:not(:empty)${own} { height: auto !important }
  img[style*="--wide"]${own} {
    width: 100% !important; max-width: calc(var(--wide) * 1px) !important;
    height: auto !important; max-height: calc(var(--high) * 1px) !important; aspect-ratio: var(--wide) / var(--high);
  }
  table[style*="--wide"]${own} { width: var(--table, 100%) !important }
  table[style*="--scale"] table[style*="--wide"]${own} { width: 100% !important }
  table[style*="--scale"]${own} {
    transform: scale(var(--scale)) !important; transform-origin: 50% 0 !important;
    margin: 0 calc(var(--wide) * (var(--scale) - 1) * 0.5px) calc(var(--high) * (var(--scale) - 1) * 1px) !important;
  }
`;

/**
 * Fits a page into the width of its view, and tells its height and which link was pressed. It measures again for images
 * and new widths only: a page as tall as its view would otherwise grow for ever. Inline images are put in as they come, so
 * that nobody waits for them, and what is read stays where it is.
 */
const script = `
  const page = document.documentElement;
  const phone = window.ReactNativeWebView;
  const tell = (message) => {
    const text = JSON.stringify(message);
    if (phone) phone.postMessage(text);
    else parent.postMessage(text, '*');
  };
  const each = (parts, change) => document.querySelectorAll(parts).forEach(change);
  const mark = ({ style }, marks) => {
    for (const name in marks) style.setProperty('--' + name, marks[name]);
  };
  let width;
  // Also where the page itself would cut off what stands out.
  const isWide = () =>
    page.scrollWidth > width ||
    Array.from(page.getElementsByTagName('*')).some((part) => part.scrollWidth > width && part.offsetHeight > 0);
  // Some mail programs limit how wide a picture is, but not how tall.
  const keepProportions = () => {
    const sizes = Array.from(document.images, (image) => [image, image.getAttribute('width'), image.getAttribute('height')]);
    const flawed = sizes.filter(([image, wide, high]) => image.offsetWidth < wide && image.offsetHeight === Number(high));
    for (const [image, wide, high] of flawed) mark(image, { wide, high });
  };
  const narrow = () => {
    // No style sheet outweighs these.
    each('[style*=important]', ({ style }) => {
      for (const name of ['width', 'min-width', 'max-width']) style.setProperty(name, style.getPropertyValue(name));
    });
    const sizes = Array.from(page.getElementsByTagName('*'), (part) => [part, part.offsetWidth, part.offsetHeight]);
    for (const [part, wide, high] of sizes)
      if (wide && (wide > width || part.matches('table, td, th, img, [width], [style*=width]'))) mark(part, { wide, high });
    const texts = document.createTreeWalker(document.body, NodeFilter.SHOW_TEXT);
    while (texts.nextNode())
      if (/\\S{25}/.test(texts.currentNode.data)) mark(texts.currentNode.parentNode, { long: 1 });
  };
  // Of tables in tables, the innermost that is too wide shrinks: the text around it stays.
  const shrinkTables = () => {
    mark(page, { table: '1px' }); // as narrow as each can be
    const body = document.body.getBoundingClientRect();
    const found = [];
    let outer;
    let over;
    each('table', (table) => {
      const { left, right, width: wide } = table.getBoundingClientRect();
      if (!outer || !outer.contains(table)) {
        outer = table;
        over = Math.max(right - body.right, body.left - left);
      }
      const all = outer.offsetWidth;
      if (over <= 0 || wide <= all - over) return;
      if (found.length && found[found.length - 1].table.contains(table)) found.pop();
      found.push({ table, wide, scale: 1 - over / (wide > over ? wide : all) });
    });
    page.style.removeProperty('--table');
    for (const { table, wide, scale } of found) mark(table, { wide, scale, table: '1px' });
    for (const { table } of found) mark(table, { high: table.offsetHeight });
  };
  let fitted;
  let told;
  const fit = () => {
    const images = Array.from(document.images, ({ complete, naturalWidth }) => complete && naturalWidth);
    const now = [page.clientWidth, document.readyState === 'loading', images].join();
    if (now === fitted) return;
    const { scrollTop } = page;
    if (width !== page.clientWidth) page.removeAttribute('data-narrow');
    width = page.clientWidth;
    page.style.width = page.style.transform = '';
    each('[style*="--wide"]', ({ style }) => {
      for (const name of ['wide', 'high', 'scale', 'table']) style.removeProperty('--' + name);
    });
    keepProportions();
    if (isWide()) {
      // What letters have on the right by an indent would stand there one letter a line.
      each('[style*=margin-left]', (part) => {
        if (parseFloat(getComputedStyle(part).marginLeft) > width / 4) mark(part, { indent: 1 });
      });
      page.setAttribute('data-narrow', '');
    }
    if (isWide()) narrow();
    if (isWide()) shrinkTables();
    let wide = page.scrollWidth;
    // What is written from right to left stands out on the left, where no page scrolls.
    each('[dir=rtl], [style*=rtl]', (part) => {
      const hidden = part.scrollWidth - part.clientWidth - part.getBoundingClientRect().left;
      wide = Math.max(wide, width + hidden);
    });
    const scale = Math.min(1, width / wide);
    if (scale < 1) {
      page.style.width = wide + 'px';
      const { left } = page.getBoundingClientRect();
      page.style.transform = 'translateX(' + -left + 'px) scale(' + scale + ')';
    }
    page.scrollTop = scrollTop; // lost where the page was shorter meanwhile
    const { scrollHeight, clientHeight } = document.body;
    const height = page.getBoundingClientRect().height + (scrollHeight - clientHeight) * scale;
    if (!height) return;
    fitted = now;
    // A part as tall as the view would otherwise grow with each picture.
    const follows = told && innerHeight > told.view && Math.abs(height - told.height - innerHeight + told.view) < 1;
    if (follows && Array.from(page.getElementsByTagName('*')).some((part) => part.offsetHeight === innerHeight)) return;
    told = { height, view: innerHeight };
    tell({ height });
  };
  // A busy browser lays the page out only after all the events below.
  new ResizeObserver((_, observer) => {
    if (!document.body) return;
    observer.disconnect();
    fit();
  }).observe(page);
  const idOf = (written) => {
    try {
      return decodeURIComponent(written);
    } catch {
      return written;
    }
  };
  const putIn = ({ data }) => {
    const [id, address] = JSON.parse(data);
    const fill = (text, put) => {
      const filled = text.replace(/cid:([^\\s"'()]+)/g, (whole, written) => (idOf(written) === id ? address : whole));
      if (filled !== text) put(filled);
    };
    for (const name of ['data-src', 'background', 'style'])
      for (const part of document.querySelectorAll('[' + name + '*="cid:"]'))
        fill(part.getAttribute(name), (filled) => part.setAttribute(name.replace('data-', ''), filled));
    for (const sheet of document.querySelectorAll('style'))
      fill(sheet.textContent, (filled) => (sheet.textContent = filled));
  };
  addEventListener('message', putIn);
  document.addEventListener('message', putIn); // where Android tells it
  addEventListener('DOMContentLoaded', () => {
    fit();
    tell({ listens: true });
  });
  document.addEventListener('load', fit, true); // each image
  addEventListener('load', () => {
    fit();
    tell({ loaded: true });
  });
  addEventListener('resize', fit);
  addEventListener('click', (event) => {
    event.preventDefault();
    event.stopPropagation();
    const link = event.target.closest('a[href], area[href]');
    if (link) tell({ link: link.href });
  }, true);
`;

const policy = [
  "default-src 'none'",
  'img-src http: https: data:',
  "style-src 'unsafe-inline'",
  `script-src 'sha256-${Base64Url.encodePadded(sha256(utf8ToBytes(script)))}'`,
].join('; ');

/** With this base no address is relative, and each link asks for a new window, which no view grants. */
const head = `<!doctype html><meta charset="utf-8"><meta http-equiv="Content-Security-Policy" content="${policy}">
<meta name="viewport" content="width=device-width, initial-scale=1.0, maximum-scale=1.0">
<meta name="referrer" content="no-referrer"><base href="about:blank" target="_blank"><script>${script}</script>
<style>${sheet}</style>`;

const reference = /cid:((?:[^\s"'()&]|&amp;)+)/g;
const contentId = (written: string) => {
  const id = written.replace(/&amp;/g, '&');
  try {
    return decodeURIComponent(id);
  } catch {
    return id;
  }
};

let last = { html: '', clean: '' };
/** A long e-mail takes a while, and is needed more than once. */
const cleaned = (html: string) => {
  if (html !== last.html) last = { html, clean: cleanHtml(html) };
  return last.clean;
};

/** The content ids of the inline images that an e-mail shows. */
export const shownImages = (html: string): ReadonlySet<string> =>
  new Set(Array.from(cleaned(html).matchAll(reference), ([, id]) => contentId(id!)));

/** The whole page for an e-mail's HTML. No browser is to look for inline images, which are put in later. */
export const htmlPage = (html: string): string => head + cleaned(html).replace(/ src="cid:/g, ' data-src="cid:');
