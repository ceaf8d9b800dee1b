import { family, type Type } from '../../core/Codec';
import type { Id } from '../../core/Id';
import type { FailureReason } from '../../core/RequestFailure';
import type { ClientFileContent } from '../../messages/shared/ClientMessageContent';

/** What on the server a file belongs to. */
export const FileSpace = family('FileSpace', {
  Messenger: {},
  EmailAttachment: {},
  AzureBotServices: {},
  ContactNote: {},
  TaskComment: {},
  BusinessChat: {},
});
export type FileSpace = Type<typeof FileSpace>;

export type UploadProgress =
  | { readonly __tpe: 'Uploading'; readonly percent: number }
  | { readonly __tpe: 'Done'; readonly file: ClientFileContent }
  | { readonly __tpe: 'Failed'; readonly message: string; readonly reason: FailureReason }
  | { readonly __tpe: 'Cancelled' };

export type FinishedUpload = Exclude<UploadProgress, { readonly __tpe: 'Uploading' }>;

export interface FileUpload {
  readonly id: Id;
  readonly fileName: string;
  /** Where the file lies on this phone. */
  readonly uri: string;
  readonly progress: UploadProgress;
}
