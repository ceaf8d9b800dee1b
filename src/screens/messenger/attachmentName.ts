import type { MessageAttachmentData } from '../../messages/communication/MessageAttachment';
import { Labels } from '../../ui/labels/Labels';

const extensions = new Map([
  ['image/jpeg', '.jpg'],
  ['image/png', '.png'],
  ['application/pdf', '.pdf'],
  ['application/zip', '.zip'],
  ['application/lha', '.lha'],
  ['application/lzx', '.lzx'],
  ['application/x-7z-compressed', '.7z'],
  ['application/x-ace-compressed', '.ace'],
  ['application/x-arc-compressed', '.arc'],
  ['application/x-bzip2', '.boz'],
  ['application/x-bzip', '.bz'],
  ['application/x-compress', '.z'],
  ['application/x-compressed', '.gz'],
  ['application/x-gzip', '.gzip'],
  ['application/x-rar-compressed', '.rar'],
]);

/** The file name for downloading an attachment. If the messenger sent no name, the current Unix time (s) is used. */
export const fileName = ({ name, mediaType }: MessageAttachmentData, now: number): string =>
  name ?? `${Math.trunc(now / 1000)}${extensions.get(mediaType) ?? ''}`;

/** The text for an attachment in the conversation: its name or, if it has none, its type, such as "Image". */
export const fileLabel = ({ name, mediaType }: MessageAttachmentData): string => {
  const { video, image, file } = Labels.messenger;
  if (name !== undefined) return name;
  if (mediaType.startsWith('video')) return video;
  return mediaType.startsWith('image') ? image : file;
};
