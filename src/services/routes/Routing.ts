import type { HttpService } from '../../core/HttpService';
import { AddressBookRouting } from './AddressBookRouting';
import { CallRouting } from './CallRouting';
import { EmailRouting } from './EmailRouting';
import { MessagingRouting } from './MessagingRouting';
import { MessengerConversationRouting } from './MessengerConversationRouting';
import { NotificationRouting } from './NotificationRouting';
import { routesOf } from './route';
import { TaskRouting } from './TaskRouting';
import { UserRouting } from './UserRouting';

/** The whole server API, apart from the sign-in and what moves files. */
export const makeHttpRouting = (http: HttpService) => ({
  addressBook: routesOf(AddressBookRouting, http),
  call: routesOf(CallRouting, http),
  email: routesOf(EmailRouting, http),
  messaging: routesOf(MessagingRouting, http),
  messenger: routesOf(MessengerConversationRouting, http),
  notification: routesOf(NotificationRouting, http),
  task: routesOf(TaskRouting, http),
  user: routesOf(UserRouting, http),
});
export type HttpRouting = ReturnType<typeof makeHttpRouting>;
