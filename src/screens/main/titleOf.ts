import * as ContactSyntax from '../../messages/contact/ContactSyntax';
import * as TaskRequestOwnerSyntax from '../../messages/shared/TaskRequestOwnerSyntax';
import * as UserInfoSyntax from '../../messages/user/UserInfoSyntax';
import type { Route } from '../../services/navigation/Route';
import type { Session } from '../../session/Session';
import { findKnownTask } from '../../session/task/OpenTasks';
import { getCachedContact } from '../../ui/components/useContacts';
import { Labels } from '../../ui/labels/Labels';

/** Returns the title of a form, task, contact or chat, to name it in notices and in the menu. */
export const titleOf = (session: Session, route: Route): string | undefined => {
  const { state, runtime } = session;
  const main = state.now();
  const { tasks, email, userAuxTeam, messaging, addressBook } = main;
  switch (route.__tpe) {
    case 'NewEmail':
      return email.composers.get(route.composerId)?.subject;
    case 'TaskAdd':
    case 'TaskEdit':
      return tasks.forms.get(route.taskId)?.name;
    case 'ContactAdd':
    case 'ContactSingle':
      return runtime.addressBook.nameOf(addressBook.addressBookId, route.contactId);
    case 'UserEdit':
    case 'UserSingle': {
      const user = userAuxTeam.users.get(route.userId);
      return user && UserInfoSyntax.fullName(user);
    }
    case 'GroupSingle':
      return messaging.rooms.get(route.roomId)?.label;
    case 'TaskComments':
    case 'TaskDetail':
    case 'MessengerChat': {
      const task = findKnownTask(main, route.taskId);
      const customerId = task && TaskRequestOwnerSyntax.contactId(task.owner);
      const customer = customerId && route.__tpe === 'MessengerChat' && getCachedContact(session, customerId);
      return customer ? ContactSyntax.displayName(customer) : task && Labels.taskTitle(task);
    }
    default:
      return undefined;
  }
};
