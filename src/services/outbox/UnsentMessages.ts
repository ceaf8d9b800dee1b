import { array, boolean, type Codec, instant, makeCodec, optional, record, text, withDefault } from '../../core/Codec';
import { type Id, id } from '../../core/Id';
import { JsonFailure } from '../../core/JsonFailure';
import { RequestFailure } from '../../core/RequestFailure';
import type { NoteContent } from '../../messages/addressbook/NoteContent';
import type { ClientMessageContent } from '../../messages/shared/ClientMessageContent';
import { WorkspaceId } from '../../messages/shared/Ids';

type Content = ClientMessageContent | NoteContent;

/** A message, comment or note that the user has sent. Shown as pending until the stored one is loaded. */
export interface OutgoingMessage<C = Content> {
  /** Stays the same when the message is resent, so that the server can discard duplicates. */
  readonly id: Id;
  /** The time in `id` may be off by hours, because the server's time was not known yet. */
  readonly vague?: boolean;
  readonly content: C;
  /** The workspace of the task, if the message is a comment. */
  readonly workspaceId?: WorkspaceId;
  /** Only for messages to customers: until when the last request may still arrive, by the device's clock. */
  readonly mayArriveUntil?: number;
  /** Only for messages to customers: other messages that must not be mistaken for this one if their text is equal. */
  readonly others?: readonly Id[];
  /** Why the server has refused the message. */
  readonly refusal?: RequestFailure;
  /** The server has accepted the message. */
  readonly isAccepted?: true;
  /** The loaded message that is probably this one, which is then hidden, but still sent until the server responds. */
  readonly hiddenBy?: Id;
}

/** The unsent text in an input. */
export interface Draft<C = Content> {
  readonly draft: string;
  /** Sent messages whose texts were moved back to the draft. Without a `refusal`, a message may still arrive. */
  readonly takenBack: readonly OutgoingMessage<C>[];
  /** Earlier drafts that a phone may still show, each with the messages moved back since then, and the time of that. */
  readonly recentDrafts?: readonly {
    readonly draft: string;
    readonly copies: readonly OutgoingMessage<C>[];
    readonly at: number;
  }[];
}

/** The draft and the pending messages of one chat, task, contact or customer conversation. */
export interface UnsentMessages<C = Content> extends Draft<C> {
  /** Sent messages that are not among the loaded ones yet, oldest first. */
  readonly pending: readonly OutgoingMessage<C>[];
  /** Counts how often the user has sent the draft. Each time, the screen scrolls to the newest message. */
  readonly sendCount?: number;
}
export const noUnsentMessages: UnsentMessages<never> = { pending: [], draft: '', takenBack: [] };

/** The codecs of the fields of `UnsentMessages` that are stored on the device. */
export const unsentMessageFields = <C extends Content>(content: Codec<C>) => {
  const copies = array(
    record('Copy', {
      id,
      vague: optional(boolean),
      content,
      workspaceId: optional(WorkspaceId),
      mayArriveUntil: optional(instant),
      others: optional(array(id)),
      refusal: optional(RequestFailure),
    }),
  );
  return { pending: copies, draft: text, takenBack: withDefault(copies, []) };
};

/** A codec that also reads the `former` format of earlier releases, which `now` converts. */
export const withLegacyFormat = <A, B>(codec: Codec<A>, former: Codec<B>, now: (before: B) => A): Codec<A> =>
  makeCodec(
    codec.typeName,
    (json) => {
      const before = former.read(json);
      return before instanceof JsonFailure ? codec.read(json) : now(before);
    },
    codec.write,
  );
