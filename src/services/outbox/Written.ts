import { array, boolean, type Codec, instant, makeCodec, optional, record, text, withDefault } from '../../core/Codec';
import { type Id, id } from '../../core/Id';
import { JsonFailure } from '../../core/JsonFailure';
import { RequestFailure } from '../../core/RequestFailure';
import type { NoteContent } from '../../messages/addressbook/NoteContent';
import type { ClientMessageContent } from '../../messages/shared/ClientMessageContent';
import { WorkspaceId } from '../../messages/shared/Ids';

type Content = ClientMessageContent | NoteContent;

/** Something that a user has sent, until it is seen where it belongs. */
export interface Copy<C = Content> {
  /** It goes under this id, however often, so it arrives once. */
  readonly id: Id;
  /** The time of its id may be off by hours: the server's was not known. */
  readonly vague?: boolean;
  readonly content: C;
  /** Of the task that it is about. */
  readonly workspaceId?: WorkspaceId;
  /** It was sent without an answer, where the service takes it as often as it comes. */
  readonly mayArriveUntil?: number;
  /** Where the service takes it as often as it comes: messages that are not this one, though they may say the same. */
  readonly others?: readonly Id[];
  /** Why the service does not take it. */
  readonly refusal?: RequestFailure;
  /** The service has it. */
  readonly taken?: true;
  /** The message that says the same, and may be it: so it is not shown, but goes on until it is answered. */
  readonly hiddenBy?: Id;
}

/** What stands in an input. */
export interface Draft<C = Content> {
  readonly draft: string;
  /** Copies whose texts have come back there. Those without a refusal may have arrived, or arrive yet. */
  readonly takenBack: readonly Copy<C>[];
  /** What a phone may still show: each draft since the last key was pressed, with what has come back after it, and when. */
  readonly cameBack?: readonly { readonly draft: string; readonly copies: readonly Copy<C>[]; readonly at: number }[];
}

/** What a user has written in one place. */
export interface Written<C = Content> extends Draft<C> {
  /** What was sent. The oldest first. */
  readonly pending: readonly Copy<C>[];
  /** How often the input was sent. Each time leads to the end of what is shown, where it stands. */
  readonly sent?: number;
}
export const nothingWritten: Written<never> = { pending: [], draft: '', takenBack: [] };

/** The fields of it that phones keep. */
export const writtenFields = <C extends Content>(content: Codec<C>) => {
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

/** Also reads what earlier releases have stored in another form. */
export const orFormer = <A, B>(codec: Codec<A>, former: Codec<B>, now: (before: B) => A): Codec<A> =>
  makeCodec(
    codec.typeName,
    (json) => {
      const before = former.read(json);
      return before instanceof JsonFailure ? codec.read(json) : now(before);
    },
    codec.write,
  );
