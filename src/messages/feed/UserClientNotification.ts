import { boolean, record, type Type } from '../../core/Codec';
import { idCodecOf } from '../../core/Id';
import { UserNotificationType } from './UserNotificationType';

export const ClientNotificationId = idCodecOf('ClientNotification');
export type ClientNotificationId = Type<typeof ClientNotificationId>;

/** A notification for the signed-in user. */
export const UserClientNotification = record('UserClientNotification', {
  notificationId: ClientNotificationId,
  tpe: UserNotificationType,
  seen: boolean,
});
export type UserClientNotification = Type<typeof UserClientNotification>;
