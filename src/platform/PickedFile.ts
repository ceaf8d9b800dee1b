export interface PickedFile {
  readonly fileName: string;
  /** The MIME type. */
  readonly type: string;
  readonly uri: string;
  readonly fileSize: number;
}
export const unknownMimeType = 'application/octet-stream';
