import { compareIds, type Id, timestampMillis } from '../core/Id';
import { same } from '../core/same';
import type { ClientMessageContent } from '../messages/shared/ClientMessageContent';

interface Said {
  readonly id: Id;
  readonly content: ClientMessageContent;
}

/**
 * The copies of what the user has written that have arrived, though neither an answer nor a push told so: each message of
 * theirs that comes accounts for the first copy that says the same and was written before.
 */
export const arrived = (copies: readonly Said[], messages: readonly Said[]): ReadonlySet<Id> => {
  const found = new Set<Id>();
  if (copies.length === 0) return found;
  for (const { id, content } of [...messages].sort((a, b) => compareIds(a.id, b.id))) {
    const copy = copies.find(
      (one) => !found.has(one.id) && timestampMillis(one.id) <= timestampMillis(id) && same(one.content, content),
    );
    if (copy) found.add(copy.id);
  }
  return found;
};
