const toWordSet = (text: string): ReadonlySet<string> => new Set(text.split(' '));

/** The allowed tags. Other tags are removed, but their content stays, except for `tagsRemovedWithContent`. */
const allowedTags = toWordSet(
  'a abbr address area article aside b bdi bdo big blockquote body br caption center cite code col colgroup dd del ' +
    'details dfn dir div dl dt em figcaption figure font footer h1 h2 h3 h4 h5 h6 head header hr html i img ins kbd ' +
    'li main map mark menu nav ol p pre q s samp section small span strike strong sub summary sup table tbody td ' +
    'tfoot th thead time tr tt u ul var wbr',
);
/** Tags that are removed with their content, except for `style`: its style sheet is cleaned and kept. */
const tagsRemovedWithContent = toWordSet('iframe noembed noframes script select style textarea title xmp');
/** Attributes that are allowed with any value. */
const allowedAttributes = toWordSet(
  'abbr align alt bgcolor border cellpadding cellspacing class clear color cols colspan coords datetime dir face ' +
    'frame height hidden hspace id lang link media name noshade nowrap open reversed rowspan rules scope shape size span ' +
    'start summary text title type usemap valign value vlink vspace width',
);
/**
 * Attributes that are allowed only with certain URLs. The check need not decode character references, because a URL
 * with an obfuscated scheme, such as `java&#115;cript:`, never matches.
 */
const allowedUrls = new Map([
  ['href', /^\s*(https?|mailto|tel):/i],
  ['src', /^\s*(https?:|cid:|data:image\/)/i],
  ['background', /^\s*(cid:|data:image\/)/i],
]);

const namedCharacters = new Map([
  ...Object.entries({ amp: '&', lt: '<', gt: '>', quot: '"', apos: "'", nbsp: '\u00a0', zwnj: '', shy: '' }),
  ...Object.entries({ ndash: '–', mdash: '—', hellip: '…', bull: '•', copy: '©', euro: '€', pound: '£' }),
  ...Object.entries({ lsquo: '‘', rsquo: '’', sbquo: '‚', ldquo: '“', rdquo: '”', bdquo: '„' }),
]);
/** Decodes the common character references, such as `&amp;`. Others stay as they are. */
export const decodeCharacterReferences = (text: string): string =>
  text.replace(/&(?:#(\d{1,6})|#x([\da-f]{1,5})|([a-z]+));/gi, (whole, decimal, hex, name) =>
    name
      ? (namedCharacters.get(name) ?? whole)
      : String.fromCodePoint(decimal ? Number(decimal) : Number.parseInt(hex, 16)),
  );
const escapeBracketsAndQuotes = (text: string) =>
  text.replace(/</g, '&lt;').replace(/>/g, '&gt;').replace(/"/g, '&quot;');

/**
 * Removes `http:` and `https:` URLs from styles, even if escapes or tabs obfuscate them. Otherwise, a rule that matches
 * a certain link could load an image, which would tell the sender that the page contains this link. The page's
 * Content-Security-Policy blocks all other remote schemes.
 */
const removeRemoteUrls = (css: string) =>
  css
    .replace(/\t/g, ' ')
    .replace(/\\(?:([\da-f]{1,6})\s?|([^\w\s])|[\s\S])/gi, (written, code, sign) =>
      sign || Number.parseInt(code, 16) > 127 ? written : '\ufffd',
    )
    .replace(/https?(?=\\?:)/gi, 'none');

/**
 * Replaces the unit `vh` with `%` in heights. The view adopts the height of the e-mail, so an element that is as tall
 * as the view would make both grow endlessly.
 */
const replaceViewHeights = (css: string) =>
  css.replace(/((?:^|[\s;{])(?:m(?:ax|in)-)?height\s*:[^;}]*?\d)[dls]?vh\b/gi, '$1%');

const cleanCss = (css: string) => replaceViewHeights(removeRemoteUrls(css));

/**
 * Returns an e-mail's HTML without scripts, event handlers, frames, forms and refreshes. Builds the result only from
 * text, tags and attributes that are known to be harmless, so that browsers cannot interpret it in another way.
 */
export const cleanHtml = (html: string): string => {
  const markup = /<(?:(!--)|(\/?)([a-z][^\s/>]*)|[!?/])/gi;
  const attribute = /[\s/]*([^\s/>][^\s/>=]*)(?:\s*=\s*(?:"([^"]*)"|'([^']*)'|([^\s>]*)))?/y;
  const end = /[\s/]*>/y;
  let clean = '';
  let at = 0;
  const matchNext = (pattern: RegExp) => {
    pattern.lastIndex = at;
    const found = pattern.exec(html);
    if (found) at = pattern.lastIndex;
    return found;
  };

  for (;;) {
    const start = at;
    const found = matchNext(markup);
    clean += escapeBracketsAndQuotes(html.slice(start, found?.index));
    if (!found) return clean;
    const [, comment, slash, name = ''] = found;

    if (!name) {
      if (comment) at -= 2; // `<!-->` is a complete comment
      if (!matchNext(comment ? /--!?>/g : />/g)) return clean;
      continue;
    }

    let kept = '';
    while (!matchNext(end)) {
      const next = matchNext(attribute);
      if (!next) return clean;
      const key = next[1]!.toLowerCase();
      const value = next[2] ?? next[3] ?? next[4] ?? '';
      if (key === 'style')
        kept += ` style="${escapeBracketsAndQuotes(cleanCss(decodeCharacterReferences(value)).replace(/&/g, '&amp;'))}"`;
      else if (allowedAttributes.has(key) || allowedUrls.get(key)?.test(value))
        kept += ` ${key}="${escapeBracketsAndQuotes(value)}"`;
    }
    const tag = name.toLowerCase();
    if (allowedTags.has(tag)) clean += slash ? `</${tag}>` : `<${tag}${kept}>`;
    if (slash || !tagsRemovedWithContent.has(tag)) continue;

    const inside = at;
    const close = matchNext(new RegExp(`</${tag}`, 'gi'));
    if (!close || !matchNext(/>/g)) return clean;
    if (tag === 'style') clean += `<style${kept}>${cleanCss(html.slice(inside, close.index))}</style>`;
  }
};
