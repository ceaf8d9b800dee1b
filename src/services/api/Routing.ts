import type { HttpService } from '../../core/HttpService';
import { AddressBookRouting } from './AddressBookRouting';
import { CallRouting } from './CallRouting';
import { EmailRouting } from './EmailRouting';
import { MessagingRouting } from './MessagingRouting';
import { MessengerConversationRouting } from './MessengerConversationRouting';
import { NotificationRouting } from './NotificationRouting';
import { operationsOf } from './operation';
import { TaskRouting } from './TaskRouting';
import { UserRouting } from './UserRouting';

/** The whole server API, apart from the sign-in and what moves files. */
export const makeHttpRouting = (http: HttpService) => ({
  addressBook: operationsOf(AddressBookRouting, http),
  call: operationsOf(CallRouting, http),
  email: operationsOf(EmailRouting, http),
  messaging: operationsOf(MessagingRouting, http),
  messenger: operationsOf(MessengerConversationRouting, http),
  notification: operationsOf(NotificationRouting, http),
  task: operationsOf(TaskRouting, http),
  user: operationsOf(UserRouting, http),
});
export type HttpRouting = ReturnType<typeof makeHttpRouting>;
