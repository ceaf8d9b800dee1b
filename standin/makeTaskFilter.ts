import { isDeepEqual } from '../src/core/isDeepEqual';
import * as ContactSyntax from '../src/messages/contact/ContactSyntax';
import * as AssignableToSyntax from '../src/messages/shared/AssignableToSyntax';
import type { HashTag } from '../src/messages/shared/HashTag';
import type { WorkspaceId } from '../src/messages/shared/Ids';
import * as TaskRequestOwnerSyntax from '../src/messages/shared/TaskRequestOwnerSyntax';
import type { ClientUserTask } from '../src/messages/task/ClientUserTask';
import * as TaskAssigneeSyntax from '../src/messages/task/TaskAssigneeSyntax';
import type { DateSelection, SearchScope, TaskQuery } from '../src/messages/task/TaskQuery';
import type { UserInfo } from '../src/messages/user/UserInfo';
import type { Company } from './company/company';
import { canSeeTask, isInWorkspace } from './getVisibleTask';
import { makeTextMatcher } from './makeTextMatcher';

const daysBack: Readonly<Record<DateSelection, number>> = { Today: 0, LastWeek: 7, LastMonth: 30 };
const startOf = (selection: DateSelection) => new Date().setHours(-24 * daysBack[selection], 0, 0, 0);

const matchesSearchScope = (scope: SearchScope, holds: boolean) => scope === 'All' || (scope === 'Only') === holds;

/** Whether an item has all of `must`, none of `mustNot`, and at least one of `should`, unless `should` is empty. */
const matchesSelection = <A>(
  { should, must, mustNot }: Readonly<Record<'should' | 'must' | 'mustNot', Iterable<A>>>,
  has: (one: A) => boolean,
) => {
  const options = [...should];
  return [...must].every(has) && ![...mustNot].some(has) && (options.length === 0 || options.some(has));
};

/** The parts of a task that a full-text search covers, including the customer's name. */
export const getSearchableTexts = ({ contacts }: Company, { label, message, owner }: ClientUserTask) => {
  const contactId = TaskRequestOwnerSyntax.contactId(owner);
  const customer = contactId && contacts.get(contactId);
  return [label, message?.content, customer && ContactSyntax.displayName(customer)];
};

/**
 * Creates the filter for a task query that the user `asker` has sent. If `scope` limits the query to a workspace, tasks
 * of the whole company match too, but not tasks of other workspaces.
 */
export const makeTaskFilter = (company: Company, query: TaskQuery, asker: UserInfo, scope: WorkspaceId | undefined) => {
  const { assignedTo, createdBy, taskQueryTypes, customer, from, to } = query;
  const earliest = from === undefined ? 0 : 'L' in from ? from.L : startOf(from.R);
  const types: ReadonlySet<string> = taskQueryTypes;
  const hasText = makeTextMatcher(query.fullText);

  return (task: ClientUserTask) => {
    const assignee = TaskAssigneeSyntax.assignedUser(task.assignee);
    const owner = TaskRequestOwnerSyntax.userId(task.owner);
    const contact = TaskRequestOwnerSyntax.contactId(task.owner);
    const skills = task.assignableTo ? AssignableToSyntax.skills(task.assignableTo) : new Set();
    const hasHashTag = (wanted: HashTag) => task.hashTags.some((hashTag) => isDeepEqual(hashTag, wanted));
    return (
      canSeeTask(asker, task) &&
      isInWorkspace(task, scope) &&
      // An empty `assignedTo` asks for unassigned tasks.
      (!assignedTo || (assignee ? assignedTo.has(assignee) : assignedTo.size === 0)) &&
      (createdBy.size === 0 || (owner !== undefined && createdBy.has(owner))) &&
      (!customer || (contact !== undefined && customer.has(contact))) &&
      (!query.skills || [...query.skills].some((skill) => skills.has(skill))) &&
      (types.size === 0 || types.has(task.tpe.__tpe.replace('EmailCommunication', 'Email'))) &&
      matchesSearchScope(query.completed, task.result !== undefined) &&
      matchesSearchScope(query.subscribed, task.subscribed.has(asker.id)) &&
      [...query.subscribedBy].every((userId) => task.subscribed.has(userId)) &&
      task.due.due >= earliest &&
      (to === undefined || task.due.due <= to) &&
      matchesSelection(query.hashTagQuery, hasHashTag) &&
      matchesSelection(query.skillQuery, (skill) => skills.has(skill)) &&
      hasText(...getSearchableTexts(company, task))
    );
  };
};
