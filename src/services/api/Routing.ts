import type { HttpService } from '../../core/HttpService';
import { Effect } from '../../effect';
import { AddressBookRouting } from './AddressBookRouting';
import { CallRouting } from './CallRouting';
import { EmailRouting } from './EmailRouting';
import { MessagingRouting } from './MessagingRouting';
import { MessengerConversationRouting } from './MessengerConversationRouting';
import { NotificationRouting } from './NotificationRouting';
import { operationsOf } from './operation';
import { TaskRouting } from './TaskRouting';
import { UserRouting } from './UserRouting';

/** All operations of the server API, except for signing in and transferring files. */
export const makeHttpRouting = (http: HttpService, keepNow: Effect.Effect<void> = Effect.void) => ({
  addressBook: operationsOf(AddressBookRouting, http, keepNow),
  call: operationsOf(CallRouting, http, keepNow),
  email: operationsOf(EmailRouting, http, keepNow),
  messaging: operationsOf(MessagingRouting, http, keepNow),
  messenger: operationsOf(MessengerConversationRouting, http, keepNow),
  notification: operationsOf(NotificationRouting, http, keepNow),
  task: operationsOf(TaskRouting, http, keepNow),
  user: operationsOf(UserRouting, http, keepNow),
});
export type HttpRouting = ReturnType<typeof makeHttpRouting>;
