import { array, boolean, type Codec, instant, makeCodec, optional, record, text, withDefault } from '../../core/Codec';
import { type Id, id } from '../../core/Id';
import { JsonFailure } from '../../core/JsonFailure';
import { RequestFailure } from '../../core/RequestFailure';
import type { NoteContent } from '../../messages/addressbook/NoteContent';
import type { ClientMessageContent } from '../../messages/shared/ClientMessageContent';
import { WorkspaceId } from '../../messages/shared/Ids';

type Content = ClientMessageContent | NoteContent;

/** A message, comment or note that the user has sent. Shown as pending until the server's copy is loaded. */
export interface OutgoingMessage<C = Content> {
  /** Stays the same when the message is resent, so that the server can discard duplicates. */
  readonly id: Id;
  /** Only for messages to customers: the timestamp in `id` may be hours off, since it comes from the device's clock. */
  readonly vague?: boolean;
  readonly content: C;
  /** The workspace of the task, if the message is a comment. */
  readonly workspaceId?: WorkspaceId;
  /** Only for messages to customers: the device time after which the last request can no longer reach the server. */
  readonly mayArriveUntil?: number;
  /** Only for messages to customers: ids of other messages on the server that must not be mistaken for this one. */
  readonly others?: readonly Id[];
  /** Why the message could not be sent, for example because the server refused it. */
  readonly refusal?: RequestFailure;
  /** The server has accepted the message. */
  readonly isAccepted?: true;
  /**
   * The loaded message that is probably the server's copy of this one. The pending message is then hidden, but still
   * resent until the server responds.
   */
  readonly hiddenBy?: Id;
}

/** The unsent text in an input. */
export interface Draft<C = Content> {
  readonly draft: string;
  /** Sent messages whose text was moved back to the draft. Unless refused, they may still reach the server. */
  readonly takenBack: readonly OutgoingMessage<C>[];
  /**
   * Earlier drafts that the input on a phone may still show for a moment. `at` is the time when the draft was replaced,
   * and `takenBackCount` the number of messages in `takenBack` until then.
   */
  readonly recentDrafts?: readonly { readonly draft: string; readonly takenBackCount: number; readonly at: number }[];
}

/** The draft and the pending messages of one chat, task, contact or customer conversation. */
export interface UnsentMessages<C = Content> extends Draft<C> {
  /** Sent messages that have not been loaded from the server yet, oldest first. */
  readonly pending: readonly OutgoingMessage<C>[];
  /** Counts how often the user has sent the draft. Each time, the screen scrolls to the newest message. */
  readonly sendCount?: number;
}
export const noUnsentMessages: UnsentMessages<never> = { pending: [], draft: '', takenBack: [] };

/** The codecs of the fields of `UnsentMessages` that are stored on the device. */
export const unsentMessageFields = <C extends Content>(content: Codec<C>) => {
  const messages = array(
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
  return { pending: messages, draft: text, takenBack: withDefault(messages, []) };
};

/** Extends a codec so that it also reads and converts the format of earlier releases. */
export const withLegacyFormat = <A, B>(codec: Codec<A>, legacyCodec: Codec<B>, convert: (before: B) => A): Codec<A> =>
  makeCodec(
    codec.typeName,
    (json) => {
      const before = legacyCodec.read(json);
      return before instanceof JsonFailure ? codec.read(json) : convert(before);
    },
    codec.write,
  );
