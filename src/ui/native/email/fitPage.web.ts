// `npm run mailScript` compiles this file into the script that runs in the page of an e-mail. Avoid newer functions,
// such as `Array.prototype.at`: the old web views of some phones lack them, and no check reports them here.
import type { MessageTarget, PageImagePart, PageMessage } from './htmlPage';

const page = document.documentElement;
const phone = (window as { readonly ReactNativeWebView?: MessageTarget }).ReactNativeWebView;
const sendMessage = (message: PageMessage) => {
  const text = JSON.stringify(message);
  if (phone) phone.postMessage(text);
  else parent.postMessage(text, '*');
};

const selectAll = (selector: string) => Array.from(document.querySelectorAll<HTMLElement>(selector));
/**
 * Functions that remove marks. A mark is a custom property, such as `--wide`, that this script sets on an element, so
 * that the page's style sheet can adapt the element.
 */
let markRemovers: (() => void)[] = [];
const setMarks = ({ style }: HTMLElement, values: Readonly<Record<string, string | number>>) => {
  for (const [name, value] of Object.entries(values)) {
    style.setProperty(`--${name}`, String(value));
    markRemovers.push(() => style.removeProperty(`--${name}`));
  }
};
const removeMarks = () => {
  for (const remove of markRemovers) remove();
  markRemovers = [];
};

let width = 0;
/** Whether anything is wider than the view, even if the page clips its overflow. */
const isTooWide = () =>
  page.scrollWidth > width || selectAll('*').some((part) => part.scrollWidth > width && part.offsetHeight > 0);

/** Restores the proportions of images: some mail programs limit the width of an image, but not its height. */
const keepProportions = () => {
  const sizes = Array.from(document.images, (image) => ({
    image,
    wide: Number(image.getAttribute('width')),
    high: Number(image.getAttribute('height')),
  }));
  const flawed = sizes.filter(({ image, wide, high }) => image.offsetWidth < wide && image.offsetHeight === high);
  for (const { image, wide, high } of flawed) setMarks(image, { wide, high });
};

/** Whether an element moved this far would be outside the window of a desktop mail program. */
const isFar = (distance: number) => Math.abs(distance) > 1500;
const leftOf = (part: Element | null) => (part ? part.getBoundingClientRect().left : 0);
/**
 * Hides elements that the sender has moved far away to make them invisible. An element in a wide table can also be far
 * from the edge of the page, but is close to its parent.
 */
const hideMovedElements = () => {
  const away = selectAll('*').filter((part) => {
    const { position, left, marginLeft } = getComputedStyle(part);
    const moved = (Number.parseFloat(left) || 0) + Number.parseFloat(marginLeft);
    return position !== 'static' && isFar(moved) && isFar(leftOf(part) - leftOf(part.parentElement));
  });
  for (const part of away) setMarks(part, { away: 1 });
};

/**
 * Marks text that has no width left beside a wide element. Text that has no width even on a very wide page was hidden
 * by the sender, so it is not marked.
 */
const markSqueezedText = () => {
  const hollow = selectAll('*').filter(
    (part) => part.offsetWidth < 2 && part.scrollWidth > 2 && getComputedStyle(part).overflowX === 'hidden',
  );
  page.style.setProperty('width', '9999px', 'important'); // overrides the fixed width of newsletters
  const squeezed = hollow.filter(({ offsetWidth, offsetHeight }) => offsetWidth > 50 && offsetHeight > 0);
  page.style.width = '';
  for (const part of squeezed) setMarks(part, { beside: 1 });
};

/**
 * Limits large indents, which place text on the right, such as the date of a letter. On a phone, they would leave room
 * for only one character per line.
 */
const limitIndents = () => {
  for (const part of selectAll('[style*=margin], [style*=padding], [style*=indent]'))
    for (const name of ['margin-left', 'padding-left', 'text-indent']) {
      const isIndent = /\d/.test(part.style.getPropertyValue(name));
      if (isIndent && Number.parseFloat(getComputedStyle(part).getPropertyValue(name)) > width / 4)
        setMarks(part, { [name]: 1 });
    }
};

/** Lets elements become narrower than the width in their styles. */
const narrowElements = () => {
  // Removes `!important` from inline widths, because the page's style sheet could not override them.
  for (const { style } of selectAll('[style*=important]'))
    for (const name of ['width', 'min-width', 'max-width']) style.setProperty(name, style.getPropertyValue(name));
  markSqueezedText();
  const sizes = selectAll('*').map((part) => {
    const { display, position, gridTemplateColumns, backgroundColor, paddingTop: padding } = getComputedStyle(part);
    const marks = {
      ...(/absolute|fixed/.test(position) && { placed: display }),
      ...(display === 'inline' && /^rgb\(/.test(backgroundColor) && Number.parseFloat(padding) > 5 && { padding }),
      ...(/grid/.test(display) && { columns: gridTemplateColumns.replace(/px/g, 'fr') }),
    };
    return { part, wide: part.offsetWidth, high: part.offsetHeight, marks };
  });
  for (const { part, wide, high, marks } of sizes) {
    setMarks(part, marks);
    // Elements as small as a pixel are meant to be invisible.
    if (wide > 1 && (wide > width || part.matches('table, td, th, img, [width], [style*=width]')))
      setMarks(part, { wide, high });
  }
  page.setAttribute('data-narrow', 'parts');
  markSqueezedText(); // once more, because other elements are narrower now
  const texts = document.createTreeWalker(document.body, NodeFilter.SHOW_TEXT);
  while (texts.nextNode())
    if (/\S{25}/.test(texts.currentNode.nodeValue!)) setMarks(texts.currentNode.parentElement!, { long: 1 });
};

/**
 * Scales down tables that are too wide. In nested tables, scales only the innermost table that is too wide, so that the
 * text around it keeps its size.
 */
const shrinkTables = () => {
  setMarks(page, { table: '1px' }); // makes each table as narrow as its content allows
  const body = document.body.getBoundingClientRect();
  const found: { readonly table: HTMLElement; readonly wide: number; readonly scale: number }[] = [];
  let outer: HTMLElement | undefined;
  let over = 0;
  for (const table of selectAll('table')) {
    const { left, right, width: wide } = table.getBoundingClientRect();
    if (!outer?.contains(table)) {
      outer = table;
      over = Math.max(right - body.right, body.left - left);
    }
    const whole = outer.offsetWidth;
    if (over <= 0 || wide <= whole - over) continue;
    if (found[found.length - 1]?.table.contains(table)) found.pop();
    found.push({ table, wide, scale: 1 - over / (wide > over ? wide : whole) });
  }
  page.style.removeProperty('--table');
  for (const { table, wide, scale } of found) setMarks(table, { wide, scale, table: '1px' });
  for (const { table } of found) setMarks(table, { high: table.offsetHeight });
};

/** What the page was last fitted to: the view's width, the loading state, the loaded images and the open details. */
let fittedTo = '';
/**
 * Fits the page into the width of its view and reports the page's height, which the view adopts. Does nothing if only
 * the height of the view has changed, because a page that is as tall as its view would otherwise grow endlessly.
 */
const fitPage = () => {
  if (document.readyState === 'loading' && !document.body?.firstElementChild) return; // the text has not arrived yet
  const images = Array.from(document.images, ({ complete, naturalWidth }) => complete && naturalWidth);
  const open = selectAll('details').map((part) => part.hasAttribute('open'));
  const now = [page.clientWidth, document.readyState === 'loading', images, open].join();
  if (now === fittedTo) return;
  const { scrollTop } = page;
  page.removeAttribute('data-narrow');
  width = page.clientWidth;
  page.style.width = page.style.transform = '';
  removeMarks();
  keepProportions();
  if (isTooWide()) hideMovedElements();
  if (isTooWide()) {
    limitIndents();
    page.setAttribute('data-narrow', '');
  }
  if (isTooWide()) narrowElements();
  if (isTooWide()) page.setAttribute('data-narrow', 'parts columns');
  if (isTooWide()) shrinkTables();
  let wide = page.scrollWidth;
  // Right-to-left content overflows on the left, which `scrollWidth` does not include.
  for (const part of selectAll('[dir=rtl], [style*=rtl]'))
    wide = Math.max(wide, width + part.scrollWidth - part.clientWidth - part.getBoundingClientRect().left);
  const scale = Math.min(1, width / wide);
  if (scale < 1) {
    page.style.width = `${wide}px`;
    page.style.transform = `translateX(${-page.getBoundingClientRect().left}px) scale(${scale})`;
  }
  page.scrollTop = scrollTop; // the scroll position is lost if the page was shorter for a moment
  const { scrollHeight, clientHeight } = document.body;
  const height = page.getBoundingClientRect().height + (scrollHeight - clientHeight) * scale;
  if (!height) return;
  fittedTo = now;
  sendMessage({ height });
};

const decodeContentId = (written: string) => {
  try {
    return decodeURIComponent(written);
  } catch {
    return written;
  }
};
/** The received parts of incomplete inline images, keyed by content id. */
const incompleteImages = new Map<string, string>();
/** Inserts each inline image when it is complete, so that the text shows at once and keeps its scroll position. */
const insertInlineImage = ({ data }: MessageEvent<string>) => {
  const [id, part, isLast]: PageImagePart = JSON.parse(data);
  const address = (incompleteImages.get(id) ?? '') + part;
  incompleteImages.set(id, address);
  if (!isLast) return;
  incompleteImages.delete(id);
  const fill = (text: string, put: (filled: string) => void) => {
    const filled = text.replace(/cid:([^\s"'()]+)/g, (whole, written) =>
      decodeContentId(written) === id ? address : whole,
    );
    if (filled !== text) put(filled);
  };
  for (const name of ['data-src', 'background', 'style'])
    for (const part of selectAll(`[${name}*="cid:"]`))
      fill(part.getAttribute(name)!, (filled) => part.setAttribute(name.replace('data-', ''), filled));
  for (const sheet of selectAll('style'))
    fill(sheet.textContent, (filled) => {
      sheet.textContent = filled;
    });
};

// Also fits the page after its first layout, which a busy browser may finish only after all the events below.
new ResizeObserver((_, observer) => {
  fitPage();
  if (fittedTo) observer.disconnect();
}).observe(page);
addEventListener('message', insertInlineImage);
document.addEventListener('message', insertInlineImage as EventListener); // Android delivers messages here
addEventListener('DOMContentLoaded', () => {
  fitPage();
  sendMessage({ listens: true });
});
document.addEventListener('load', fitPage, true); // fires for each image
document.addEventListener('toggle', fitPage, true);
addEventListener('load', () => {
  fitPage();
  sendMessage({ loaded: true });
});
addEventListener('resize', fitPage);
addEventListener(
  'click',
  (event) => {
    const pressed = event.target as Element;
    const link = pressed.closest<HTMLAnchorElement>('a[href], area[href]');
    if (!link && pressed.closest('summary')) return; // lets the browser open the details
    event.preventDefault();
    event.stopPropagation();
    if (link) sendMessage({ link: link.href });
  },
  true,
);
