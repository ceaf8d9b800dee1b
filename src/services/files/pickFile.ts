import { stripInvisible } from '../../core/fileNames';
import { Effect } from '../../effect';
import * as DocumentPicker from '../../platform/DocumentPicker';

const withPlainName = (pick: typeof DocumentPicker.pickDocument) =>
  Effect.map(pick, (file) => file && { ...file, fileName: stripInvisible(file.fileName) });

/** Lets the user choose a file. Resolves with undefined if the user cancels. */
export const pickDocument = withPlainName(DocumentPicker.pickDocument);
export const pickImage = withPlainName(DocumentPicker.pickImage);
