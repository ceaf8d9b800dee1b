import { compareByText } from '../../../core/compareByText';
import { memoizePerObject } from '../../../core/memoizePerObject';
import type { HashTagConfig } from '../../../messages/config/HashTagConfig';
import type { HashTag } from '../../../messages/shared/HashTag';

type Configs = Iterable<HashTagConfig>;

const hashTagPattern = /#([^\s.,:]*)/g;
const trailingHashTagPattern = /#[^\s.,:]*$/;

/** Normalizes a name for comparison. Some keyboards and files write "č" as two characters, a "c" and a caron. */
const normalizeName = (name: string) => name.normalize('NFC').toLowerCase();
const getNormalizedName = memoizePerObject(({ hashTag }: HashTagConfig) => normalizeName(hashTag));

/** Returns the configured hashtags that a text mentions, ignoring case. */
export const hashTagsIn = (text: string, configs: Configs): ReadonlySet<HashTag> => {
  const ids = new Map([...configs].map((config) => [getNormalizedName(config), config.id]));
  const found = new Set([...text.matchAll(hashTagPattern)].flatMap(([, name]) => ids.get(normalizeName(name!)) ?? []));
  return new Set([...found].map((hashTagId) => ({ __tpe: 'SimpleHashTag', hashTagId }) as const));
};

/** Updates a note's hashtags after its text was edited. Keeps hashtags that were attached without being in the text. */
export const updateHashTags = (
  before: { readonly text: string; readonly hashTags: ReadonlySet<HashTag> },
  mentioned: ReadonlySet<HashTag>,
  configs: Configs,
): ReadonlySet<HashTag> => {
  const changed = new Set([...hashTagsIn(before.text, configs), ...mentioned].map(({ hashTagId }) => hashTagId));
  return new Set([...[...before.hashTags].filter(({ hashTagId }) => !changed.has(hashTagId)), ...mentioned]);
};

/** Returns the text before the cursor, or the whole text if the cursor is at position 0. */
const textBeforeCursor = (text: string, cursor: number) => text.slice(0, cursor || text.length);

/** Returns the hashtags whose names contain the part typed before the cursor, such as "ur" in "call #ur". */
export const suggestHashTags = (text: string, cursor: number, configs: Configs): readonly HashTagConfig[] => {
  const [typed] = trailingHashTagPattern.exec(textBeforeCursor(text, cursor)) ?? [];
  if (typed === undefined) return [];
  const part = normalizeName(typed.slice(1));
  return [...configs]
    .filter((config) => getNormalizedName(config).includes(part))
    .sort(compareByText(getNormalizedName));
};

/** Replaces the part of a hashtag before the cursor with the whole hashtag, and moves the cursor after it. */
export const completeHashTag = (text: string, cursor: number, { hashTag }: HashTagConfig) => {
  const before = textBeforeCursor(text, cursor);
  const completed = before.replace(trailingHashTagPattern, () => `#${hashTag} `);
  return { text: completed + text.slice(before.length), cursor: completed.length };
};
