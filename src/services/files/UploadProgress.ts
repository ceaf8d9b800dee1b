import type { Id } from '../../core/Id';
import type { FailureReason } from '../../core/RequestFailure';
import type { ClientFileContent } from '../../messages/shared/ClientMessageContent';

/** How much of a file is on the server. */
export interface Uploaded {
  readonly percent: number;
  /** It keeps failing, and is tried ever more rarely. */
  readonly isStuck?: true;
}
export type UploadProgress =
  | ({ readonly __tpe: 'Uploading' } & Uploaded)
  | { readonly __tpe: 'Done'; readonly file: ClientFileContent }
  | { readonly __tpe: 'Failed'; readonly message: string; readonly reason: FailureReason };

export interface FileUpload {
  readonly id: Id;
  readonly fileName: string;
  /** Where the file lies on this phone. */
  readonly uri: string;
  readonly progress: UploadProgress;
}
