import type { Id } from '../../core/Id';
import type { FailureReason } from '../../core/RequestFailure';
import type { ClientFileContent } from '../../messages/shared/ClientMessageContent';

export interface RunningUpload {
  readonly percent: number;
  /** The upload keeps failing, and is retried with ever longer pauses. */
  readonly isStuck?: true;
}
export type UploadProgress =
  | ({ readonly __tpe: 'Uploading' } & RunningUpload)
  | { readonly __tpe: 'Done'; readonly file: ClientFileContent }
  | { readonly __tpe: 'Failed'; readonly message: string; readonly reason: FailureReason };

/** An upload as screens show it. */
export interface FileUpload {
  readonly id: Id;
  readonly fileName: string;
  /** Location of the file on this device. */
  readonly uri: string;
  readonly progress: UploadProgress;
}
