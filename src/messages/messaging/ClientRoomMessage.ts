import { record, type Type } from '../../core/Codec';
import { idCodecOf } from '../../core/Id';
import { ClientMessageContent } from '../shared/ClientMessageContent';
import { UserId } from '../shared/Ids';
import { RoomId } from './RoomId';

export const ClientRoomMessageId = idCodecOf('ClientRoomMessage');
export type ClientRoomMessageId = Type<typeof ClientRoomMessageId>;

/** A chat message between colleagues. */
export const ClientRoomMessage = record('ClientRoomMessage', {
  id: ClientRoomMessageId,
  roomId: RoomId,
  from: UserId,
  content: ClientMessageContent,
});
export type ClientRoomMessage = Type<typeof ClientRoomMessage>;
