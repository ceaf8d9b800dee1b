import { byText } from '../../core/byText';
import { onceForEach } from '../../core/onceForEach';
import type { HashTagConfig } from '../../messages/config/HashTagConfig';
import type { HashTag } from '../../messages/shared/HashTag';

type Configs = Iterable<HashTagConfig>;

const hashTagPattern = /#([^\s.,:]*)/g;
const trailingHashTagPattern = /#[^\s.,:]*$/;

/** Some keyboards and files write "č" as a "c" and a hook. */
const plain = (name: string) => name.normalize('NFC').toLowerCase();
const plainName = onceForEach(({ hashTag }: HashTagConfig) => plain(hashTag));

/** The configured hashtags that a text mentions, in whatever case. */
export const hashTagsIn = (text: string, configs: Configs): ReadonlySet<HashTag> => {
  const ids = new Map([...configs].map((config) => [plainName(config), config.id]));
  const found = new Set([...text.matchAll(hashTagPattern)].flatMap(([, name]) => ids.get(plain(name!)) ?? []));
  return new Set([...found].map((hashTagId) => ({ __tpe: 'SimpleHashTag', hashTagId }) as const));
};

/** The hashtags of a changed text: those that the text before did not spell stay. */
export const hashTagsAfter = (
  before: { readonly text: string; readonly hashTags: ReadonlySet<HashTag> },
  spelled: ReadonlySet<HashTag>,
  configs: Configs,
): ReadonlySet<HashTag> => {
  const changed = new Set([...hashTagsIn(before.text, configs), ...spelled].map(({ hashTagId }) => hashTagId));
  return new Set([...[...before.hashTags].filter(({ hashTagId }) => !changed.has(hashTagId)), ...spelled]);
};

/** A caret that stands before everything counts as standing behind it. */
const textBeforeCursor = (text: string, cursor: number) => text.slice(0, cursor || text.length);

/** The hashtags whose names contain what has been typed of one before the cursor. */
export const suggestedHashTags = (text: string, cursor: number, configs: Configs): readonly HashTagConfig[] => {
  const [typed] = trailingHashTagPattern.exec(textBeforeCursor(text, cursor)) ?? [];
  if (typed === undefined) return [];
  const part = plain(typed.slice(1));
  return [...configs].filter((config) => plainName(config).includes(part)).sort(byText(plainName));
};

/** Puts a whole hashtag in the place of what has been typed of it. The cursor then stands behind it. */
export const completeHashTag = (text: string, cursor: number, { hashTag }: HashTagConfig) => {
  const before = textBeforeCursor(text, cursor);
  const completed = before.replace(trailingHashTagPattern, () => `#${hashTag} `);
  return { text: completed + text.slice(before.length), cursor: completed.length };
};
