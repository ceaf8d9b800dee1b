/** How much of a file is on the server. */
export interface FileUploadIndicator {
  readonly fileName: string;
  readonly totalBytes: number;
  readonly sentBytes: number;
}
