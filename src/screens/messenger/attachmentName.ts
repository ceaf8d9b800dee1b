import { type Id, timestampMillis } from '../../core/Id';
import type { MessageAttachmentData } from '../../messages/communication/MessageAttachment';
import { Labels } from '../../ui/labels/Labels';

/** iPhones open a file only if its name ends with the extension of its type. */
const extensions = new Map([
  ['image/jpeg', '.jpg'],
  ['image/png', '.png'],
  ['image/gif', '.gif'],
  ['image/webp', '.webp'],
  ['video/mp4', '.mp4'],
  ['video/quicktime', '.mov'],
  ['audio/mp4', '.m4a'],
  ['audio/mpeg', '.mp3'],
  ['audio/aac', '.aac'],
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

/**
 * The file name for downloading an attachment. If the messenger sent no name, the time of the message is used (Unix
 * seconds). A name that changes would make the app download the file again at each press.
 */
export const fileName = ({ name, mediaType }: MessageAttachmentData, message: Id): string =>
  name ?? `${Math.trunc(timestampMillis(message) / 1000)}${extensions.get(mediaType) ?? ''}`;

/** The text for an attachment in the conversation: its name or, if it has none, its type, such as "Image". */
export const fileLabel = ({ name, mediaType }: MessageAttachmentData): string => {
  const { video, image, file } = Labels.messenger;
  if (name !== undefined) return name;
  if (mediaType.startsWith('video')) return video;
  return mediaType.startsWith('image') ? image : file;
};
