import { Effect } from '../../effect';
import type { RoomId } from '../../messages/messaging/RoomId';
import * as RoomIdSyntax from '../../messages/messaging/RoomIdSyntax';
import * as UserInfoSyntax from '../../messages/user/UserInfoSyntax';
import { chatPath } from '../../services/api/MessagingRouting';
import { pickImage } from '../../services/files/pickFile';
import { nextId } from '../../services/LoggedUser';
import type { MainScreenState } from '../../session/MainScreenState';
import type { Session } from '../../session/Session';
import { runOrNotify } from '../../ui/components/runOrNotify';
import { Labels } from '../../ui/labels/Labels';

const getChatName = ({ userAuxTeam, messaging }: MainScreenState, room: RoomId) => {
  if (!RoomIdSyntax.isPrivate(room)) return messaging.rooms.get(room.room)?.label;
  const user = userAuxTeam.users.get(room.to);
  return user && UserInfoSyntax.fullName(user);
};

/** Lets the user choose a picture and uploads it. When the upload is complete, the picture is sent as a message. */
export const pickAndSendPicture = (session: Session, room: RoomId) => {
  const { runtime, state } = session;
  const send = Effect.gen(function* () {
    const file = yield* pickImage;
    if (!file) return;
    const about = getChatName(state.now(), room) ?? '';
    const path = `/${chatPath(room)}/file`;
    yield* runtime.outgoingFiles.send({ ...file, id: yield* nextId(runtime.loggedUser), path, room, about });
  });
  return runOrNotify(session, send, Labels.notDone.fileSent, 'Failed to pick a picture');
};
