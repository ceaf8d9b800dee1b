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

/**
 * Shrinks a page that is wider than the view, and tells its height and which link was pressed. It measures again for
 * images and new widths only: a page as tall as its view would otherwise grow for ever. Inline images are put in as they
 * come, so that nobody waits for them, and what is read stays where it is.
 */
const script = `
  const page = document.documentElement;
  const phone = window.ReactNativeWebView;
  const tell = (message) => {
    const text = JSON.stringify(message);
    if (phone) phone.postMessage(text);
    else parent.postMessage(text, '*');
  };
  let width;
  const fit = () => {
    width = innerWidth;
    page.style.width = page.style.transform = '';
    const wide = page.scrollWidth;
    if (wide > width) {
      page.style.width = wide + 'px';
      page.style.transform = 'scale(' + width / wide + ')';
    }
    const { height } = page.getBoundingClientRect();
    if (height) tell({ height });
  };
  // A busy browser lays the page out only after all the events below.
  new ResizeObserver((_, observer) => {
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
  addEventListener('DOMContentLoaded', () => tell({ listens: true }));
  document.addEventListener('load', fit, true); // each image
  addEventListener('load', () => {
    fit();
    tell({ loaded: true });
  });
  addEventListener('resize', () => innerWidth === width || fit());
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
<style>html, body { height: auto !important } html { transform-origin: 0 0 } body { padding-left: 8px; font-family: ${systemFont} }</style>`;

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
