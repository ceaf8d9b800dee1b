import { optional, type Type, taggedUnion, text } from '../../core/Codec';
import { ClientTextContent } from '../shared/ClientMessageContent';
import { TaskId } from '../shared/Ids';
import { ClientCallRecording } from './ClientCallRecording';
import { NotifiableTaskUpdate } from './NotifiableTaskUpdate';

/** A change that the app makes to a task. */
export const ClientTaskUpdate = taggedUnion('ClientTaskUpdate', {
  ...NotifiableTaskUpdate.members,
  UpdateRecording: { recording: ClientCallRecording },
  MissedCall: { callTaskId: TaskId, number: optional(text) },
  UpdateTextContent: { message: optional(ClientTextContent) },
});
export type ClientTaskUpdate = Type<typeof ClientTaskUpdate>;
