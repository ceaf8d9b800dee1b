import { plainName } from '../../core/fileNames';
import { Effect } from '../../effect';
import * as DocumentPicker from '../../platform/DocumentPicker';

const named = (pick: typeof DocumentPicker.pickDocument) =>
  Effect.map(pick, (file) => file && { ...file, fileName: plainName(file.fileName) });

/** Lets the user choose a file. Resolves with undefined if the user cancels. */
export const pickDocument = named(DocumentPicker.pickDocument);
export const pickImage = named(DocumentPicker.pickImage);
