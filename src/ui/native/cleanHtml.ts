const words = (text: string): ReadonlySet<string> => new Set(text.split(' '));

/** Other tags are left out, and what stands inside them stays. */
const tags = words(
  'a abbr address area article aside b bdi bdo big blockquote body br caption center cite code col colgroup dd del ' +
    'details dfn dir div dl dt em figcaption figure font footer h1 h2 h3 h4 h5 h6 head header hr html i img ins kbd ' +
    'li main map mark menu nav ol p pre q s samp section small span strike strong sub summary sup table tbody td ' +
    'tfoot th thead time tr tt u ul var wbr',
);
/** These are left out with all that is inside. Styles alone are put back. */
const whole = words('iframe noembed noframes script select style textarea title xmp');
const attributes = words(
  'abbr align alt bgcolor border cellpadding cellspacing class clear color cols colspan coords datetime dir face ' +
    'frame height hidden hspace id lang link media name noshade nowrap open reversed rowspan rules scope shape size span ' +
    'start summary text title type usemap valign value vlink vspace width',
);
/** An address that hides how it begins, by letters written as codes, is left out too. */
const addresses = new Map([
  ['href', /^\s*(https?|mailto|tel):/i],
  ['src', /^\s*(https?:|cid:|data:image\/)/i],
  ['background', /^\s*(cid:|data:image\/)/i],
]);

const named = new Map([
  ...Object.entries({ amp: '&', lt: '<', gt: '>', quot: '"', apos: "'", nbsp: '\u00a0', zwnj: '', shy: '' }),
  ...Object.entries({ ndash: '–', mdash: '—', hellip: '…', bull: '•', copy: '©', euro: '€', pound: '£' }),
  ...Object.entries({ lsquo: '‘', rsquo: '’', sbquo: '‚', ldquo: '“', rdquo: '”', bdquo: '„' }),
]);
/** Text with the usual character references read. */
export const decoded = (text: string): string =>
  text.replace(/&(?:#(\d{1,6})|#x([\da-f]{1,5})|([a-z]+));/gi, (whole, decimal, hex, name) =>
    name ? (named.get(name) ?? whole) : String.fromCodePoint(decimal ? Number(decimal) : Number.parseInt(hex, 16)),
  );
const escaped = (text: string) => text.replace(/</g, '&lt;').replace(/>/g, '&gt;').replace(/"/g, '&quot;');

/**
 * Styles choose by what stands in a page, such as the address of a link, which picture a browser asks for, and so would
 * tell it to the sender. The page admits pictures from `http:` and `https:` only, and none of these words can be written
 * here in any other way: not by escapes, and not with tabs, which browsers leave out of an address.
 */
const withoutRemote = (css: string) =>
  css
    .replace(/\t/g, ' ')
    .replace(/\\(?:([\da-f]{1,6})\s?|([^\w\s])|[\s\S])/gi, (written, code, sign) =>
      sign || Number.parseInt(code, 16) > 127 ? written : '\ufffd',
    )
    .replace(/https?(?=\\?:)/gi, 'none');

/** Nothing is as tall as the view: that is as tall as the e-mail, so both would grow for ever. */
const withoutViewHeight = (css: string) =>
  css.replace(/((?:^|[\s;{])(?:m(?:ax|in)-)?height\s*:[^;}]*?\d)[dls]?vh\b/gi, '$1%');

const cleanCss = (css: string) => withoutViewHeight(withoutRemote(css));

/**
 * An e-mail's HTML without scripts, handlers, frames, forms and refreshes. Nothing is copied as it came: text, tags
 * and attributes that are known to be harmless are written anew, so a browser cannot read the result otherwise.
 */
export const cleanHtml = (html: string): string => {
  const markup = /<(?:(!--)|(\/?)([a-z][^\s/>]*)|[!?/])/gi;
  const attribute = /[\s/]*([^\s/>][^\s/>=]*)(?:\s*=\s*(?:"([^"]*)"|'([^']*)'|([^\s>]*)))?/y;
  const end = /[\s/]*>/y;
  let clean = '';
  let at = 0;
  const readOn = (pattern: RegExp) => {
    pattern.lastIndex = at;
    const found = pattern.exec(html);
    if (found) at = pattern.lastIndex;
    return found;
  };

  for (;;) {
    const start = at;
    const found = readOn(markup);
    clean += escaped(html.slice(start, found?.index));
    if (!found) return clean;
    const [, comment, slash, name = ''] = found;

    if (!name) {
      if (comment) at -= 2; // `<!-->` is a whole comment
      if (!readOn(comment ? /--!?>/g : />/g)) return clean;
      continue;
    }

    let kept = '';
    while (!readOn(end)) {
      const next = readOn(attribute);
      if (!next) return clean;
      const key = next[1]!.toLowerCase();
      const value = next[2] ?? next[3] ?? next[4] ?? '';
      if (key === 'style') kept += ` style="${escaped(cleanCss(decoded(value)).replace(/&/g, '&amp;'))}"`;
      else if (attributes.has(key) || addresses.get(key)?.test(value)) kept += ` ${key}="${escaped(value)}"`;
    }
    const tag = name.toLowerCase();
    if (tags.has(tag)) clean += slash ? `</${tag}>` : `<${tag}${kept}>`;
    if (slash || !whole.has(tag)) continue;

    const inside = at;
    const close = readOn(new RegExp(`</${tag}`, 'gi'));
    if (!close || !readOn(/>/g)) return clean;
    if (tag === 'style') clean += `<style${kept}>${cleanCss(html.slice(inside, close.index))}</style>`;
  }
};
