import { Text } from 'react-native';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { openServer, serverAt } from '../../../standin/client';
import { mountInSession } from '../../../test/inSession';
import { showMainScreen, signInUser } from '../../../test/mainScreen';
import { recordAnnouncements } from '../../../test/recordAnnouncements';
import { silenceConsole } from '../../../test/silenceConsole';
import type { Id } from '../../core/Id';
import type { Source } from '../../core/SourceRef';
import { Effect, HashMap } from '../../effect';
import type { UserAux } from '../../messages/config/UserAux';
import type { ClientRoomMessageId } from '../../messages/messaging/ClientRoomMessage';
import type { AddressBookId, CommunicationMessageId, ContactId, TaskId, UserId } from '../../messages/shared/Ids';
import { getIdNow } from '../../platform/IdSource';
import { makeLoggedUser } from '../../services/LoggedUser';
import type { Route, RouteName } from '../../services/navigation/Route';
import { makeUserStateService } from '../../services/userState/UserStateService';
import { openSession } from '../../session/Session';
import { MainScreenNavBar, NavBarTitle } from '../../ui/components/navBar/MainScreenNavBar';
import { cancelOpening, type ScreenDefinition } from '../../ui/framework/ScreenDefinition';
import { openNewTaskForm } from '../task/openTaskForm';
import { LeftPanel } from './LeftPanel';

const released: Route[] = [];
/** Replaces some screens with stubs that show only their route. */
vi.mock('./routeTable', async (original) => {
  const { getScreenDefinition, ...real } = await original<typeof import('./routeTable')>();
  const plain: ScreenDefinition = {
    screen: ({ route }) => <Text>{JSON.stringify(route)}</Text>,
    header: ({ __tpe }) => (
      <MainScreenNavBar leading="back">
        <NavBarTitle>{__tpe}</NavBarTitle>
      </MainScreenNavBar>
    ),
    cleanUp: (route) => Effect.sync(() => released.push(route)),
  };
  const taskDetail: ScreenDefinition = {
    ...plain,
    redirect: (...asked) => getScreenDefinition('TaskDetail').redirect?.(...asked),
  };
  const table: { readonly [N in RouteName]?: unknown } = {
    EmailDetail: { ...plain, openMode: 'InPlace' },
    GroupSingle: plain,
    TaskDetail: taskDetail,
    UserEdit: { ...plain, prepare: () => cancelOpening },
    AddressBook: plain,
    Tasks: { ...plain, openMode: 'Once' },
  };
  return {
    ...real,
    getScreenDefinition: (name: RouteName) => table[name] ?? getScreenDefinition(name),
    loadScreenDefinition: (name: RouteName) =>
      name === 'Groups'
        ? Effect.fail({ reason: 'NotArrived', message: 'No connection' })
        : real.loadScreenDefinition(name),
  };
});

const logged = silenceConsole();
beforeEach(() => {
  released.length = 0;
});

const button = (name: string | RegExp) => page.getByRole('button', { name });
const press = (name: string | RegExp) => button(name).click();
/** The titles of the screens above the team screen, from the bottom up. Covered screens stay in the page. */
const stack = () => [...document.querySelectorAll('header h1, header h2')].map(({ textContent }) => textContent);
const unread = () => Number(/Notifications: (\d+)/.exec(document.body.innerHTML)?.[1] ?? 0);
const latest = <A,>(source: Source<A>) => Effect.runPromise(Effect.flatMap(source.subscribe, ({ next }) => next));

test('shows state changes of colleagues at once, and asks about an edited form before going offline', async () => {
  const server = await openServer({ fresh: true, sendsInitialState: true });
  const [ann, jana] = [await signInUser('ann', server), await signInUser('jana', server)];
  const { userStates } = jana.runtime;
  const janasSession = await Effect.runPromise(openSession(jana.runtime, jana.user));
  showMainScreen(ann);
  await press('Menu');
  await press(/Ann Baker/);
  const ownState = page.getByRole('radiogroup', { name: 'Your state' });
  await ownState.getByRole('radio', { name: /^Lunch, \d+ minutes left today$/ }).click();
  // The focus has returned from the chosen row to the button that opened the list.
  await expect.element(button(/Ann Baker, Lunch, \d+ minutes left this time$/)).toHaveFocus();
  const stateOfAnn = async () => HashMap.get((await latest(userStates.userStates))!, ann.user.userId);
  await expect.poll(stateOfAnn).toMatchObject({ value: { name: 'Lunch' } });

  const busy = () => Number(/BUSY(\d+)/.exec(document.body.textContent)?.[1]);
  const before = busy();
  const choices = await latest(userStates.stateChoices(jana.user.userId));
  const lunch = choices.choices.find(({ name }) => name === 'Lunch') as { readonly aux: UserAux };
  await Effect.runPromise(userStates.setAux(jana.user.userId, lunch.aux.id, Effect.never));
  await expect.poll(busy).toBe(before + 1);

  await press(/Ann Baker/);
  const { navigator } = ann.runtime;
  await Effect.runPromise(openNewTaskForm(navigator));
  const name = page.getByRole('textbox', { name: 'Task Name' });
  await name.fill('Order a cake');
  const goOffline = async () => {
    await Effect.runPromise(navigator.openDrawer('left'));
    await press('Go offline');
  };
  await goOffline();
  await press('Keep editing');
  await expect.element(name).toHaveValue('Order a cake');
  await goOffline();
  await press('Discard');
  await expect.element(page.getByText('Offline')).toBeVisible();
  await Effect.runPromise(janasSession.end);
  await server.kill();
});

test('lets a user without a state choose one, and go offline', async () => {
  const server = await openServer({ fresh: true, sendsInitialState: true });
  showMainScreen(await signInUser('filip', server));
  await press('Menu');
  await press(/Filip.*, No state$/);
  await page.getByRole('radio', { name: /Lunch/ }).click();
  await press(/Filip.*, Lunch/);
  await press('Go offline');
  await expect.element(page.getByText('Offline')).toBeVisible();
  await server.kill();
});

test('keeps an edited form when the user opens the menu with a swipe and decides not to go offline', async () => {
  const server = await openServer({ fresh: true, sendsInitialState: true });
  const ann = await signInUser('ann', server);
  showMainScreen(ann);
  await expect.element(button('Menu')).toBeVisible();
  const { navigator } = ann.runtime;
  await Effect.runPromise(navigator.push({ __tpe: 'TaskAdd', taskId: (await Effect.runPromise(getIdNow)) as TaskId }));
  const name = page.getByRole('textbox', { name: 'Task Name' });
  await name.fill('Water the plants');
  await Effect.runPromise(navigator.openDrawer('left')); // has the same effect as a swipe
  await press(/Ann Baker/);
  await press('Go offline');
  await press('Keep editing');
  await expect.element(name).toHaveValue('Water the plants');
  await server.kill();
});

test('tells the user when drafts cannot be stored', async () => {
  const server = await openServer({ fresh: true, sendsInitialState: true });
  const ann = await signInUser('ann', server);
  const store = vi.spyOn(Storage.prototype, 'setItem').mockImplementation(() => {
    throw new Error('Full');
  });
  onTestFinished(() => store.mockRestore());
  showMainScreen(ann);
  await press('Invite users');
  await page.getByRole('textbox').fill('half@');
  await expect.element(page.getByText(/^Drafts cannot be saved on this device/)).toBeVisible();
  await server.kill();
});

test('reconnects to another server, keeps the search text, and counts a missed message once', async () => {
  const server = await openServer({ fresh: true, sendsInitialState: true });
  const first = await openServer({ beside: server, sendsInitialState: true });
  const [ann, emily] = [await signInUser('ann', first, server), await signInUser('emily', server)];
  showMainScreen(ann);
  await press('Team: Search');
  await page.getByRole('textbox', { name: 'Search' }).fill('clarke');
  await expect.poll(unread).toBeGreaterThan(0);
  const before = unread();
  const colour = () => getComputedStyle(document.querySelector('header')!).backgroundColor;
  const green = colour();

  await first.kill();
  await expect.poll(colour).not.toBe(green);
  const room = { __tpe: 'UserPrivateRoom', from: emily.user.userId, to: ann.user.userId } as const;
  const sent = Effect.flatMap(getIdNow, (id) =>
    emily.runtime.routing.messaging.sendText(room, id as ClientRoomMessageId, 'Are you there?'),
  );
  await Effect.runPromise(sent);
  document.dispatchEvent(new Event('visibilitychange')); // reconnects at once instead of waiting for the next retry
  await expect.poll(colour).toBe(green);
  await expect.poll(unread).toBe(before + 1);
  await expect.element(page.getByRole('textbox', { name: 'Search' })).toHaveValue('clarke');
  await press(/Notifications/);
  await page.getByRole('tab', { name: /CHAT/ }).click();
  await expect.element(page.getByText('Are you there?')).toBeVisible();
  await server.kill();
});

test('opens the task of a pressed notification, and marks the notification as seen', async () => {
  const server = await openServer({ fresh: true, sendsInitialState: true });
  showMainScreen(await signInUser('ann', server));
  await press(/Notifications/);
  const drawer = page.getByRole('dialog', { name: 'Notifications' });
  const row = drawer.getByText(/\d\d:\d\d$/).first(); // each row ends with a time
  await expect.element(row).toBeVisible();
  const before = unread();
  await row.click();
  await expect.element(drawer).not.toBeInTheDocument();
  expect(stack()).toEqual(['TaskDetail']);
  await press('Back');
  await expect.poll(unread).toBeLessThan(before);
  await server.kill();
});

test('keeps a room invitation when accepting it fails, so that the user can retry', async () => {
  const server = await openServer({ fresh: true, sendsInitialState: true });
  await server.simulateFault({ path: 'subscribe', fault: { status: 500 } });
  showMainScreen(await signInUser('ann', server));
  await press(/Notifications/);
  await page.getByRole('tab', { name: /CHAT/ }).click();
  await press('accept');
  await expect.poll(logged).toContainEqual(['Failed to respond to chatroom invitation', expect.anything()]);
  expect(stack()).toEqual([]);
  await press('accept');
  await expect.poll(stack).toEqual(['GroupSingle']);
  await expect.element(button('accept')).not.toBeInTheDocument();
  await server.kill();
});

const ids = ['11111111-1111-11e0-8000-000000000001', '11111111-1111-11e0-8000-000000000002'] as const;
const [task, mail, otherMail] = [
  { __tpe: 'TaskDetail', taskId: ids[0] as TaskId },
  { __tpe: 'EmailDetail', mailId: ids[0] as CommunicationMessageId, taskId: ids[0] as TaskId },
  { __tpe: 'EmailDetail', mailId: ids[1] as CommunicationMessageId, taskId: ids[0] as TaskId },
] as const;

test('opens, replaces and closes screens as their definitions say', async () => {
  const ann = await signInUser('ann', serverAt());
  showMainScreen(ann);
  const { navigator } = ann.runtime;
  await expect.element(button('Menu')).toBeVisible();
  const shows = async (step: Effect.Effect<unknown, unknown>, ...expected: readonly string[]) => {
    await Effect.runPromise(step);
    await expect.poll(stack).toEqual(expected);
  };
  await shows(navigator.push({ __tpe: 'Tasks' }), 'Tasks');
  await shows(navigator.push(task), 'Tasks', 'TaskDetail');
  await shows(navigator.push(task), 'Tasks', 'TaskDetail');
  await shows(navigator.push({ ...task, messageId: mail.mailId }), 'Tasks', 'TaskDetail', 'EmailDetail');
  await shows(navigator.push(mail), 'Tasks', 'TaskDetail', 'EmailDetail');
  await shows(navigator.push(otherMail), 'Tasks', 'TaskDetail', 'EmailDetail');
  await expect.element(page.getByText(ids[1])).toBeVisible();
  await shows(navigator.push({ __tpe: 'UserEdit', userId: ann.user.userId }), 'Tasks', 'TaskDetail', 'EmailDetail');
  await shows(
    navigator.popScreenIf(({ __tpe }) => __tpe === 'TaskDetail'),
    'Tasks',
    'TaskDetail',
    'EmailDetail',
  );
  await shows(navigator.closeIfVisible(otherMail), 'Tasks', 'TaskDetail');
  await shows(navigator.closeIfVisible(otherMail), 'Tasks', 'TaskDetail');
  expect(released).toEqual([mail, otherMail]);
  await shows(navigator.push(mail), 'Tasks', 'TaskDetail', 'EmailDetail');
  await shows(
    navigator.close(({ __tpe }) => __tpe === 'TaskDetail'),
    'Tasks',
    'EmailDetail',
  );
  await shows(
    navigator.close(({ __tpe }) => __tpe === 'EmailDetail'),
    'Tasks',
  );
  expect(released.slice(2)).toEqual([task, mail]);
  await shows(navigator.push({ __tpe: 'Tasks' }), 'Tasks');
  await shows(
    navigator.replace(({ __tpe }) => __tpe === 'Tasks', task),
    'TaskDetail',
  );
  await shows(navigator.popOrExit);
  await shows(navigator.popOrExit);
  await shows(navigator.push({ __tpe: 'Groups' }));
  await expect.element(page.getByText(/The screen could not be opened/)).toBeVisible();
});

test('moves the focus to each screen that opens, and names the screen even if it shows no title', async () => {
  const ann = await signInUser('ann', serverAt());
  showMainScreen(ann);
  const screen = (name: string) => page.getByRole('group', { name, exact: true });
  const opens = (name: string) => expect.element(screen(name)).toHaveFocus();
  await opens('Team');
  await press('Team: Search');
  await expect.element(screen('Team').getByRole('textbox', { name: 'Search' })).toHaveFocus();
  const taskId = Effect.runSync(getIdNow) as TaskId;
  const named: readonly (readonly [Route, string])[] = [
    [{ __tpe: 'Settings' }, 'Settings'],
    [{ __tpe: 'TaskQueryFilter' }, 'Filtering'],
    [{ __tpe: 'TaskCompleteWithHashTags', taskId, due: 0 }, 'Complete task'],
    [{ __tpe: 'MailAccountSelector' }, 'From'],
    [{ __tpe: 'LabelTypeSelector', contactId: 'contact' as ContactId, emailTypes: true, chosen: 'Work' }, 'Label'],
    [{ __tpe: 'TaskQueryFilter' }, 'Filtering'], // opens again, above the other screens
  ];
  for (const [route, name] of named) {
    await Effect.runPromise(ann.runtime.navigator.push(route));
    await opens(name);
  }
  await press('Back');
  await opens('Label');
});

test('shows a notice without moving the screen, keeps it in front of an open menu, and announces it once', async () => {
  const ann = await signInUser('ann', serverAt());
  showMainScreen(ann);
  const inOrder = ['Menu', /^Simona/, 'Filter'];
  await expect.element(button(/^Simona/)).toBeVisible();
  const heard = recordAnnouncements();
  const places = () => inOrder.map((name) => button(name).element().getBoundingClientRect().top);
  const before = places();
  const notice = button(/^The screen could not be opened/);
  await Effect.runPromise(ann.runtime.navigator.push({ __tpe: 'Groups' }));
  await expect.element(notice).toBeVisible();
  expect(places()).toEqual(before);
  await press('Menu');
  const inMenu = page.getByRole('dialog', { name: 'Menu' }).getByRole('button', { name: /not be opened.*Close$/ });
  await inMenu.click();
  await expect.element(notice).not.toBeInTheDocument();
  await expect.poll(() => heard).toEqual([expect.stringMatching(/^The screen could not be opened/)]);
});

test('scrolls the team screen to the top for a search, and lists callable contacts after pressing "Call"', async () => {
  const ann = await signInUser('ann', serverAt());
  showMainScreen(ann);
  const heading = page.getByText('AVAILABLE', { exact: true });
  await expect.element(heading).toBeInTheDocument();
  let list = heading.element();
  while (list.scrollHeight <= list.clientHeight) list = list.parentElement!;
  list.scrollTop = 1000;
  await expect.element(page.getByText('AVAILABLE', { exact: true })).not.toBeInViewport();
  await press('Team: Search');
  await page.getByRole('textbox', { name: 'Search' }).fill('e');
  await expect.element(page.getByText('AVAILABLE', { exact: true })).toBeInViewport();

  await press('Call');
  await expect.poll(stack).toEqual(['AddressBook']);
  const contacts = await Effect.runPromise(ann.runtime.addressBook.contactList(ann.user.ccId as Id as AddressBookId));
  expect(await latest(contacts.contactListData)).toMatchObject({ query: { isCallable: true } });
});

test("closes an open drawer, then the topmost screen, with the browser's back button", async () => {
  showMainScreen(await signInUser('ann', serverAt()));
  await press('Menu');
  await press('Settings');
  await expect.poll(stack).toEqual(['Settings']);
  await press('Menu');
  const menu = page.getByRole('dialog', { name: 'Menu' });
  await expect.element(menu).toBeVisible();
  history.back();
  await expect.element(menu).not.toBeInTheDocument();
  expect(stack()).toEqual(['Settings']);
  history.back();
  await expect.poll(stack).toEqual([]);
  await expect.element(button('Menu')).toHaveFocus();
});

test('lets the user go offline before their profile is loaded', async () => {
  const sent: string[] = [];
  const userStates = makeUserStateService(makeLoggedUser(), {} as never);
  const signal = ({ __tpe }: { readonly __tpe: string }) => Effect.sync(() => sent.push(__tpe));
  const panel = {
    section: 'Team',
    userId: 'ann' as UserId,
    avatarAvailable: false,
    roomsKnown: false,
    failedForms: [],
  } as const;
  mountInSession(<LeftPanel {...panel} signal={signal} />, { runtime: { userStates } });
  await press('Me, No state');
  await press('Go offline');
  expect(sent).toEqual(['AuxSelectorGoOffline']);
});
