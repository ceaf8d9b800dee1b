import type { Ref } from 'react';
import { isBrowser } from '../../../platform/Platform';
import { systemFont } from '../../style/systemFont';
import { cleanHtml } from './cleanHtml';
import { script, sha256 } from './fitPage.json';

/** A message from an e-mail's page to the app, as JSON. After `listens`, the page is ready to receive inline images. */
export type PageMessage =
  { readonly listens: true } | { readonly height: number } | { readonly loaded: true } | { readonly link: string };
/** A part of the address of an inline image, which the app sends to the page as JSON. Parts arrive in order. */
export type PageImagePart = readonly [contentId: string, part: string, isLast: boolean];

/** Sends messages to the page. On phones, the page uses the same interface to send messages to the app. */
export interface MessageTarget {
  readonly postMessage: (text: string) => void;
}
/** The properties of `HtmlFrame`, which shows a page on phones and in browsers. */
export interface HtmlFrameProps {
  readonly ref: Ref<MessageTarget>;
  readonly page: string;
  readonly scrolls: boolean;
  readonly onMessage: (text: string) => void;
}

/** Gives a selector priority over the usual style sheets of e-mails. */
const highPriority = ':not(#_):not(#_)';

/**
 * The rules before the first empty line set the font, hide elements far outside the page, keep nested quotes readable,
 * and prevent a page from being as tall as its view. The others make wide pages narrower. `fitPage.web.ts` enables them
 * step by step: it sets `data-narrow` on the page, and custom properties such as `--wide` on elements.
 */
const sheet = `
  html { transform-origin: 0 0 }
  body { box-sizing: border-box; padding-left: 8px; font-family: ${systemFont} }
  html${highPriority}, body${highPriority} { position: relative; height: auto !important; min-height: 0 !important }
  [style*="--away"]${highPriority} { display: none !important }
  blockquote:where(:not([style*=border])) {
    margin-left: 0; margin-right: 0; padding-inline-start: 8px; border-inline-start: 1px solid #bbb;
  }

  [data-narrow] *${highPriority} { text-wrap: wrap !important; overflow-wrap: break-word !important }
  [data-narrow] pre${highPriority} { white-space: pre-wrap !important }
  [data-narrow] blockquote${highPriority} { margin-inline-start: 0 !important; padding-inline-start: 8px !important }
  [data-narrow] [style*="--margin-left"]${highPriority} { margin-left: 25% !important }
  [data-narrow] [style*="--padding-left"]${highPriority} { padding-left: 25% !important }
  [data-narrow] [style*="--text-indent"]${highPriority} { text-indent: 25% !important }
  [data-narrow] [nowrap]${highPriority}, [data-narrow] [style*=nowrap]${highPriority} { white-space: normal !important }
  [data-narrow] [style*="--long"]${highPriority} { word-break: break-word !important }
  /* Keeps some width for a column of links. */
  [data-narrow] [style*="--long"]::before { content: ''; float: left; width: 9em }

  /* Puts absolutely positioned elements into the normal flow, and lets flex rows wrap. */
  [data-narrow~=parts] *${highPriority} { position: static !important; flex-wrap: wrap !important; flex-shrink: 1 !important }
  [data-narrow~=parts] [style*="--placed"]${highPriority} { display: var(--placed) !important }
  /* Moves text below a wide element if it has no room beside the element. Until then, the text has no height. */
  [style*="--beside"]${highPriority} { height: 0 !important }
  [data-narrow~=parts] [style*="--beside"]${highPriority} {
    height: auto !important; min-width: min-content !important; grid-area: auto / 1 / auto / -1 !important;
  }
  /* Also moves the grid items after this text. Otherwise, they could take its column, which has no width. */
  [data-narrow~=parts] [style*="--beside"] ~ *${highPriority} { grid-area: auto / 1 / auto / -1 !important }
  /* Otherwise, the second line of a link that looks like a button would cover the first. */
  [data-narrow~=parts] a[style*="--padding:"]${highPriority} { line-height: calc(1.15em + 2 * var(--padding)) !important }
  [data-narrow~=parts] [style*="--columns"]${highPriority} { grid-template-columns: var(--columns) !important }
  /* Reduces the padding in rows of many columns. */
  [data-narrow~=columns] tr > :first-child:nth-last-child(n+4)${highPriority},
  [data-narrow~=columns] tr > :first-child:nth-last-child(n+4) td${highPriority},
  [data-narrow~=columns] tr > :first-child:nth-last-child(n+4) ~ *${highPriority},
  [data-narrow~=columns] tr > :first-child:nth-last-child(n+4) ~ * td${highPriority} {
    padding-left: 2px !important; padding-right: 2px !important
  }

  [style*="--wide"]${highPriority} {
    width: auto !important; min-width: 0 !important; max-width: calc(var(--wide) * 1.05px + 2px) !important;
    box-sizing: border-box !important; table-layout: auto !important;
  }
  [style*="--wide"]:not(:empty)${highPriority} { height: auto !important }
  /* Keeps some space between a few columns of text. Spreadsheets have many empty columns. */
  tr > :first-child:nth-last-child(-n+7) ~ td[style*="--wide"]:empty:not(:last-child)${highPriority} {
    min-width: min(8px, var(--wide) * 1px) !important;
  }
  img[style*="--wide"]${highPriority} {
    width: 100% !important; min-width: min(32px, var(--wide) * 1px) !important;
    max-width: calc(var(--wide) * 1px) !important;
    height: auto !important; max-height: calc(var(--high) * 1px) !important; aspect-ratio: var(--wide) / var(--high);
  }
  table[style*="--wide"]${highPriority} { width: var(--table, 100%) !important }
  table[style*="--scale"] table[style*="--wide"]${highPriority} { width: 100% !important }
  table[style*="--scale"]${highPriority} {
    transform: scale(var(--scale)) !important; transform-origin: 50% 0 !important;
    margin: 0 calc(var(--wide) * (var(--scale) - 1) * 0.5px) calc(var(--high) * (var(--scale) - 1) * 1px) !important;
  }
`;

const policy = [
  "default-src 'none'",
  // Loads images over `https:`, because phones block `http:`. Browsers decide for themselves.
  ...(isBrowser ? [] : ['upgrade-insecure-requests']),
  'img-src http: https: data:',
  "style-src 'unsafe-inline'",
  `script-src 'sha256-${sha256}'`,
].join('; ');

/**
 * The `base` tag makes relative URLs invalid. Its `target` makes links open in a new window, which the app never
 * allows. With `about:blank` as `href`, Safari would use the app's own address instead.
 */
const head = `<!doctype html><meta charset="utf-8"><meta http-equiv="Content-Security-Policy" content="${policy}">
<meta name="viewport" content="width=device-width, initial-scale=1.0, maximum-scale=1.0">
<meta name="referrer" content="no-referrer"><base href="about:invalid" target="_blank"><script>${script}</script>
<style>${sheet}</style>`;

const contentIdPattern = /cid:((?:[^\s"'()&]|&amp;)+)/g;
const decodeContentId = (encodedId: string) => {
  const id = encodedId.replace(/&amp;/g, '&');
  try {
    return decodeURIComponent(id);
  } catch {
    return id;
  }
};

let last = { html: '', clean: '' };
/** Caches the last result, because cleaning a long e-mail takes a while, and the result is needed more than once. */
const cleanHtmlCached = (html: string) => {
  if (html !== last.html) last = { html, clean: cleanHtml(html) };
  return last.clean;
};

/** Returns the content ids of the inline images in an e-mail. */
export const getInlineImageIds = (html: string): ReadonlySet<string> =>
  new Set(Array.from(cleanHtmlCached(html).matchAll(contentIdPattern), ([, id]) => decodeContentId(id!)));

/**
 * Returns the page for an e-mail. Moves the `cid:` URLs of inline images to `data-src`, because browsers cannot load
 * them. The page inserts the images when they arrive.
 */
export const makeHtmlPage = (html: string): string =>
  head + cleanHtmlCached(html).replace(/ src="cid:/g, ' data-src="cid:');
