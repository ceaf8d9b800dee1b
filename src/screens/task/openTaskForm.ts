import { Logger } from '../../core/Logger';
import { Clock, Effect } from '../../effect';
import * as ContactSyntax from '../../messages/contact/ContactSyntax';
import type { TaskId } from '../../messages/shared/Ids';
import * as TaskRequestOwnerSyntax from '../../messages/shared/TaskRequestOwnerSyntax';
import { getIdNow } from '../../platform/IdSource';
import type { Navigator } from '../../services/navigation/Navigator';
import type { Route } from '../../services/navigation/Route';
import type { Session } from '../../session/Session';
import { findKnownTask } from '../../session/task/OpenTasks';
import * as TaskFormSyntax from '../../session/task/TaskFormSyntax';
import * as TaskStateSyntax from '../../session/task/TaskStateSyntax';
import { cancelOpening } from '../../ui/framework/ScreenDefinition';
import { Labels } from '../../ui/labels/Labels';
import { closeIfSaved } from './saveTask';

/** Opens the form for a new task, which can be the follow-up of an existing task. */
export const openNewTaskForm = (navigator: Navigator, about: Pick<Route<'TaskAdd'>, 'followUpOf'> = {}) =>
  Effect.flatMap(getIdNow, (id) => navigator.push({ __tpe: 'TaskAdd', taskId: id as TaskId, ...about }));

/** How long the form may wait for the customer's name before it opens. */
const customerNameTimeout = '1 second';

/** Creates the state of a task form, filled from the task that is edited or followed up. */
export const prepareTaskForm = (route: Route<'TaskAdd' | 'TaskEdit'>, session: Session) =>
  Effect.gen(function* () {
    const { runtime, state, notices, run } = session;
    const main = yield* state.get;
    // Keeps an existing form, such as one restored after a restart of the app, or reopened because saving it failed.
    if (main.tasks.forms.has(route.taskId))
      return yield* run(closeIfSaved(session, route), 'Failed to close the form of a saved task');
    const editedTask = route.__tpe === 'TaskEdit' ? findKnownTask(main, route.taskId) : undefined;
    if (route.__tpe === 'TaskEdit' && !editedTask) {
      Logger.warn('Unable to update due to missing original task.');
      yield* notices.showNotice(Labels.list.cannotShow);
      return yield* cancelOpening;
    }
    const followUpOf = route.__tpe === 'TaskAdd' ? route.followUpOf : undefined;
    const followedTask = followUpOf && findKnownTask(main, followUpOf.taskId);

    const owner = (editedTask ?? followedTask)?.owner;
    const customerId = owner && TaskRequestOwnerSyntax.contactId(owner);
    const customer =
      customerId &&
      ((yield* Effect.timeoutOrElse(runtime.addressBook.getContact(main.addressBook.addressBookId, customerId), {
        duration: customerNameTimeout,
        orElse: () => Effect.succeed(undefined),
      })) ??
        ContactSyntax.blankContact(customerId));
    const now = yield* Clock.currentTimeMillis;
    const form = TaskFormSyntax.makeForm({
      now,
      edited: editedTask,
      followed: followedTask,
      customer,
      due: followUpOf?.due,
    });
    yield* state.part('tasks').update((tasks) => TaskStateSyntax.openForm(tasks, route.taskId, form));
  });
