import { expect, test } from 'vitest';
import { change, changeField, withMember } from '../core/change';
import type { ConfiguredGateway } from '../messages/gateway/GatewayUpdate';
import type {
  CommunicationMessageId,
  ContactId,
  CustomerConfigId,
  GatewayId,
  RoomGroupId,
  SkillId,
  TaskId,
  UserId,
} from '../messages/shared/Ids';
import * as UserInfoSyntax from '../messages/user/UserInfoSyntax';
import type { ComposerId, NavigationState } from '../services/navigation/Route';
import * as EditableSyntax from './EditableSyntax';
import type { Composer } from './email/Composer';
import * as EmailStateSyntax from './email/EmailStateSyntax';
import { initialMainScreenState, type MainScreenState } from './MainScreenState';
import * as Syntax from './MainScreenStateSyntax';
import * as TaskFormSyntax from './task/TaskFormSyntax';
import * as TaskStateSyntax from './task/TaskStateSyntax';
import * as UserAuxTeamStateSyntax from './team/UserAuxTeamStateSyntax';

const user = (id: string, firstName: string, lastName: string) => ({
  ...UserInfoSyntax.makeInvitedUser(id as UserId, id),
  firstName,
  lastName,
});
const users = [
  user('1', 'Petr', 'Žák'),
  user('2', 'Zora', 'Čermáková'),
  user('3', 'Eva', 'Cermak'),
  user('4', 'Ivo', 'adam'),
];
const start = changeField(initialMainScreenState('firm' as CustomerConfigId, 0), 'userAuxTeam', (state) =>
  UserAuxTeamStateSyntax.mergeActiveUsers(state, { users: new Map(users.map((one) => [one.id, one])) }),
);
const add = { __tpe: 'TaskAdd', taskId: 'new' as TaskId } as const;
const edit = { __tpe: 'TaskEdit', taskId: 't' as TaskId } as const;
const choose = (state: MainScreenState, id: string) =>
  changeField(state, 'tasks', (tasks) =>
    TaskStateSyntax.changeForm(tasks, (form) =>
      changeField(form, 'formAssignees', ({ value }) => ({ value: withMember(value, id as UserId, true) })),
    ),
  );
const chosen = (state: MainScreenState, { taskId }: { readonly taskId: TaskId }) =>
  Syntax.selectedSkillsAndUsers(state, state.tasks.forms.get(taskId)!).users.map(({ id }) => id);
const open = (state: MainScreenState, form: typeof add | typeof edit) =>
  Syntax.applyNavigation(
    changeField(state, 'tasks', (tasks) =>
      TaskStateSyntax.openForm(tasks, form.taskId, TaskFormSyntax.makeForm({ now: 0 })),
    ),
    [...state.navigationState, form],
  );

test('keeps the choices made in a covered form, and discards them when the form closes', () => {
  const lower = choose(open(start, add), '1');
  const upper = choose(open(lower, edit), '2');
  const selecting = Syntax.applyNavigation(upper, [add, edit, { __tpe: 'UserSelector' }]);
  expect([add, edit].map((form) => chosen(selecting, form))).toEqual([['1'], ['2']]);
  const back = choose(Syntax.applyNavigation(selecting, [add]), '3');
  expect(chosen(back, add)).toEqual(['3', '1']);
  expect(back.tasks.forms.size).toBe(1);
  expect(Syntax.applyNavigation(back, []).tasks.forms.size).toBe(0);
});

test('keeps covered composers and e-mails, and discards them when they are closed', () => {
  const show = (mailId: string) =>
    ({ __tpe: 'EmailDetail', mailId: mailId as CommunicationMessageId, taskId: 't' as TaskId }) as const;
  const write = (id: string) => ({ __tpe: 'NewEmail', composerId: id as ComposerId, forward: false }) as const;
  const open = (state: MainScreenState, id: string) =>
    Syntax.openComposer(state, '1' as UserId, write(id), { recipients: new Map() });
  const display = (state: MainScreenState, id: string) =>
    changeField(state, 'email', (email) => EmailStateSyntax.storeOpenEmail(email, id as CommunicationMessageId, {}));
  const type = (state: MainScreenState, text: string) =>
    changeField(state, 'email', (email) =>
      EmailStateSyntax.changeComposer(email, (composer) => ({ ...composer, text: composer.text + text })),
    );

  const first = type(Syntax.applyNavigation(open(display(start, 'm1'), 'c1'), [show('m1'), write('c1')]), 'Dear');
  const stack = [show('m1'), write('c1'), show('m2'), write('c2')];
  const second = type(Syntax.applyNavigation(open(display(first, 'm2'), 'c2'), stack), 'Hi');
  expect([...second.email.displayed.keys()]).toEqual(['m1', 'm2']);
  const back = type(Syntax.applyNavigation(second, [show('m1'), write('c1')]), ' Eva');
  expect([...back.email.composers].map(([id, { text }]) => [id, text])).toEqual([['c1', 'Dear Eva']]);
  expect([...back.email.displayed.keys()]).toEqual(['m1']);
});

test('applies choices to the topmost form, even if it was opened first', () => {
  const both = open(open(start, add), edit);
  const selecting = Syntax.applyNavigation(both, [edit, add, { __tpe: 'UserSelector' }]);
  expect([add, edit].map((form) => chosen(choose(selecting, '1'), form))).toEqual([['1'], []]);
});

test('keeps a form that is about to open when another screen opens first', () => {
  const form = changeField(start, 'tasks', (tasks) =>
    TaskStateSyntax.openForm(tasks, add.taskId, TaskFormSyntax.makeForm({ now: 0 })),
  );
  const route = { __tpe: 'NewEmail', composerId: 'c' as ComposerId, forward: false } as const;
  const both = Syntax.openComposer(form, '1' as UserId, route, { recipients: new Map() });
  const covered = Syntax.applyNavigation(both, [{ __tpe: 'Settings' }]);
  expect([covered.tasks.forms.size, covered.email.composers.size]).toEqual([1, 1]);
  const left = Syntax.applyNavigation(Syntax.applyNavigation(covered, [add, route]), []);
  expect([left.tasks.forms.size, left.email.composers.size]).toEqual([0, 0]);
});

test('keeps a closed e-mail until it is sent', () => {
  const route = { __tpe: 'NewEmail', composerId: 'c' as ComposerId, forward: false } as const;
  const opened = Syntax.openComposer(start, '1' as UserId, route, { recipients: new Map() });
  const go = (state: MainScreenState, changes: Partial<Composer>, routes: NavigationState) =>
    Syntax.applyNavigation(
      changeField(state, 'email', (email) =>
        EmailStateSyntax.changeComposer(email, (composer) => ({ ...composer, ...changes })),
      ),
      routes,
    );
  const sending = go(Syntax.applyNavigation(opened, [route]), { text: 'Hi', delivery: { __tpe: 'Sending' } }, []);
  expect([sending.closedForms, sending.email.composers.size]).toEqual([[route], 1]);
  const sent = go(sending, { delivery: { __tpe: 'Sent' } }, []);
  expect([sent.closedForms, sent.email.composers.size]).toEqual([[], 0]);
});

test('accepts only contacts as recipients, and leaves out empty fields such as "Cc"', () => {
  const anna = ['anna' as ContactId, 'anna@firm.cz'] as const;
  const choice = {
    recipients: EmailStateSyntax.toRecipients([
      { direction: 'To', address: 'nobody@x.cz' },
      { direction: 'Cc', address: anna[1], contactId: anna[0] },
    ]),
  };
  expect(choice.recipients).toEqual(new Map([['Cc', [anna]]]));
  const two = EmailStateSyntax.addRecipient(choice, 'Cc', [anna[0], 'home@x.cz']);
  expect(EmailStateSyntax.addRecipient(two, 'Cc', [...anna])).toBe(two);
  expect(EmailStateSyntax.removeRecipient(two, 'Cc', anna).recipients).toEqual(
    new Map([['Cc', [[anna[0], 'home@x.cz']]]]),
  );
  expect(EmailStateSyntax.removeRecipient(choice, 'Cc', anna).recipients).toEqual(new Map());
});

test.each([
  [undefined, ['3', '4', '2', '1']],
  ['cer', ['3', '2']],
  ['ČERMÁK', ['3', '2']],
  ['zor ', ['2']],
  ['čermák zora', ['2']],
])('lists the users who match %j, sorted by last name', (searchText, expected) => {
  const state = changeField(open(start, add), 'tasks', (tasks) =>
    TaskStateSyntax.changeForm(tasks, (form) => change(form, { searchText })),
  );
  expect(Syntax.userList(state).map(({ id }) => id)).toEqual(expected);
});

test('chooses a sender account that the user is allowed to use, if possible a preferred one', () => {
  const account = (skill: string) => ({ skill: skill as SkillId });
  const accounts = new Map([
    ['sales@firm.cz', account('sales')],
    ['help@firm.cz', account('help')],
  ]);
  const gateway = { __tpe: 'MailGateway', gwId: 'g' as GatewayId, accounts } as unknown as ConfiguredGateway;
  const state = Syntax.applyGatewayUpdate(start, gateway);
  const sender = (from: MainScreenState, given = {}) =>
    EmailStateSyntax.topComposer(
      Syntax.openComposer(
        from,
        '1' as UserId,
        { __tpe: 'NewEmail', composerId: 'c' as ComposerId, forward: false },
        { recipients: new Map(), ...given },
      ).email,
    )?.sender;
  expect(sender(state)).toBeUndefined();
  const overridden = { ...state, overriddenSkills: new Map([['1' as UserId, new Set(['help' as SkillId])]]) };
  expect(sender(overridden)).toEqual(['g', 'help@firm.cz']);
  const both = { ...state, overriddenSkills: new Map([['1' as UserId, new Set(['sales', 'help'] as SkillId[])]]) };
  const wished = ['boss@firm.cz', 'help@firm.cz', 'sales@firm.cz'].map((name) => ['g', name]);
  expect(sender(both)).toEqual(['g', 'sales@firm.cz']);
  expect(sender(both, { accounts: wished })).toEqual(['g', 'help@firm.cz']);
  expect(sender(both, { accounts: wished.slice(0, 1) })).toEqual(['g', 'sales@firm.cz']);
  expect(
    sender(Syntax.applyGatewayUpdate(overridden, { __tpe: 'RemoveGateway', gwId: 'g' as GatewayId })),
  ).toBeUndefined();
});

test('counts everything unseen in the badge, and treats a negative count as zero', () => {
  const { messaging, taskNotifications } = start;
  const invitation = {
    __tpe: 'RoomInvitation',
    room: 'r' as RoomGroupId,
    invitedBy: '1' as UserId,
    label: 'r',
  } as const;
  const state = change(start, {
    messaging: change(messaging, { roomNotifications: new Map([[invitation.room, invitation]]) }),
  });
  const badge = (unseenCount: number) =>
    Syntax.badgeCount(change(state, { taskNotifications: change(taskNotifications, { unseenCount }) }));
  expect([badge(-1), badge(2)]).toEqual([1, 3]);
});

test('removes a deactivated colleague, and leaves the others unchanged', () => {
  const gone = UserAuxTeamStateSyntax.updateUser(start.userAuxTeam, { user: { ...users[0]!, deactivated: 1 } });
  expect([...gone.users.keys()]).toEqual(['2', '3', '4']);
  expect(gone.users.get('2' as UserId)).toBe(users[1]);
  const other = UserAuxTeamStateSyntax.mergeActiveUsers(gone, { users: new Map([[users[0]!.id, users[0]!]]) });
  expect(other.users.size).toBe(4);
  const left = UserAuxTeamStateSyntax.mergeActiveUsers(other, {
    users: new Map([[users[0]!.id, { ...users[0]!, deactivated: 1 }]]),
  });
  expect([...left.users.keys()].sort()).toEqual(['2', '3', '4']);
});

test('returns the same object if nothing changes', () => {
  expect(change(start, { today: 0, connectionId: undefined })).toBe(start);
  expect(change(start, { today: 1 }).tasks).toBe(start.tasks);
  const editable = { value: new Set(['a', 'b']), edit: new Set(['b', 'c']) };
  expect(EditableSyntax.toEditable(EditableSyntax.remove(editable, 'b'))).toEqual({ value: new Set(['c']) });
  expect(EditableSyntax.remove(editable, 'x')).toBe(editable);
});
