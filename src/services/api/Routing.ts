import type { HttpService } from '../../core/HttpService';
import { Effect } from '../../effect';
import { AddressBookRouting } from './AddressBookRouting';
import { CallRouting } from './CallRouting';
import { EmailRouting } from './EmailRouting';
import { MessagingRouting } from './MessagingRouting';
import { MessengerConversationRouting } from './MessengerConversationRouting';
import { NotificationRouting } from './NotificationRouting';
import { connectOperations } from './operation';
import { TaskRouting } from './TaskRouting';
import { UserRouting } from './UserRouting';

/** All operations of the server API, except for signing in and transferring files. */
export const makeHttpRouting = (http: HttpService, saveDrafts: Effect.Effect<void> = Effect.void) => ({
  addressBook: connectOperations(AddressBookRouting, http, saveDrafts),
  call: connectOperations(CallRouting, http, saveDrafts),
  email: connectOperations(EmailRouting, http, saveDrafts),
  messaging: connectOperations(MessagingRouting, http, saveDrafts),
  messenger: connectOperations(MessengerConversationRouting, http, saveDrafts),
  notification: connectOperations(NotificationRouting, http, saveDrafts),
  task: connectOperations(TaskRouting, http, saveDrafts),
  user: connectOperations(UserRouting, http, saveDrafts),
});
export type HttpRouting = ReturnType<typeof makeHttpRouting>;
