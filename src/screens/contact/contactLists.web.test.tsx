import { afterEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { openServer } from '../../../standin/client';
import { mountInSession } from '../../../test/inSession';
import { showMainScreen, signInUser } from '../../../test/mainScreen';
import { mount } from '../../../test/mount';
import { type Phone, runWithTestClock, startPhone } from '../../../test/phone';
import { silenceConsole } from '../../../test/silenceConsole';
import type { Id } from '../../core/Id';
import { Effect } from '../../effect';
import type { Contact } from '../../messages/contact/Contact';
import * as ContactSyntax from '../../messages/contact/ContactSyntax';
import type { AddressBookId, ContactId, CxId, TaskId } from '../../messages/shared/Ids';
import { makeContactListOps } from '../../services/addressbook/ContactListOps';
import { makeLoggedUser } from '../../services/LoggedUser';
import type { NavigationCommand } from '../../services/navigation/Navigator';
import type { ComposerId, Route } from '../../services/navigation/Route';
import * as EmailStateSyntax from '../../session/email/EmailStateSyntax';
import * as TaskFormSyntax from '../../session/task/TaskFormSyntax';
import * as TaskStateSyntax from '../../session/task/TaskStateSyntax';
import { RuntimeContext } from '../../ui/framework/component';
import { CurrentSession } from '../../ui/framework/useSessionState';
import { addressBookScreen } from './AddressBookScreen';
import { ContactListItem } from './ContactListItem';
import { contactSelectionScreen } from './ContactSelectionScreen';

silenceConsole();

const button = (name: string | RegExp) => page.getByRole('button', { name });
const press = (name: string | RegExp) => Effect.promise(() => button(name).click());
const expectVisible = (text: string | RegExp) =>
  Effect.promise(() => expect.element(page.getByText(text)).toBeVisible());
const type = (text: string) => Effect.promise(() => page.getByRole('textbox').fill(text));

const done: unknown[] = [];
const record = (what: unknown) => Effect.sync(() => void done.push(what));
afterEach(() => {
  done.length = 0;
});

/** Shows a single screen in a signed-in session. Routes that the screen opens are only recorded in `done`. */
const openScreen = (
  route: Route<'AddressBook'> | Route<'ContactSelector'> | Route<'ContactEmailSelector'>,
  { callService = {}, calls = {} }: { readonly callService?: object; readonly calls?: object } = {},
) =>
  Effect.gen(function* () {
    const { session: signedIn, server: _, ...phone }: Phone = yield* startPhone('ann', { fresh: true });
    const runtime = { ...phone, callService: { ...phone.callService, ...callService } };
    const session = { ...signedIn, runtime, calls: { ...signedIn.calls, ...calls } };
    let stack: readonly Route[] = [route];
    yield* runtime.navigator.register({
      execute: (command: NavigationCommand) =>
        Effect.sync(() => {
          if (command.__tpe === 'Push') done.push(command.route);
          const closes = command.__tpe === 'PopScreenIf' && stack.some(command.predicate);
          if (closes) stack = [];
          return closes;
        }),
      keepFormReachable: () => Effect.undefined,
      openDrawer: () => Effect.void,
    });
    const {
      prepare,
      header,
      screen: Screen,
    } = route.__tpe === 'AddressBook' ? addressBookScreen : contactSelectionScreen;
    yield* prepare!(route as never, session);
    mount(
      <RuntimeContext value={runtime}>
        <CurrentSession value={session}>
          <div style={{ flex: 1, display: 'flex', flexDirection: 'column' }}>
            {header(route as never, session)}
            <Screen route={route as never} />
          </div>
        </CurrentSession>
      </RuntimeContext>,
    );
    return session;
  });

test('finds a recipient typed without accents, and adds them only once on a double click', () =>
  runWithTestClock(
    Effect.gen(function* () {
      const { state, notices } = yield* openScreen({ __tpe: 'ContactEmailSelector', destination: 'Cc' });
      yield* state.update((main) => ({
        ...main,
        email: EmailStateSyntax.openComposer(main.email, 'c' as ComposerId, { recipients: new Map() }),
      }));
      yield* press(/^Select contact/);
      yield* type('business chat');
      yield* press('Business Chat');
      const { next: notice } = yield* notices.source.subscribe;
      expect(yield* notice).toEqual([{ text: 'Business Chat has no e-mail address.' }]);
      yield* type('patkova');
      yield* Effect.promise(() => button(/Dana Pátková/).dblClick());
      const recipients = EmailStateSyntax.topComposer(state.now().email)?.recipients ?? [];
      expect([...recipients]).toEqual([['Cc', [[expect.anything(), expect.stringContaining('dana.patkova@')]]]]);
    }),
  ));

test('accepts a contact without phone number or e-mail address as the customer of a task', () =>
  runWithTestClock(
    Effect.gen(function* () {
      const { state } = yield* openScreen({ __tpe: 'ContactSelector' });
      const form = TaskFormSyntax.makeForm({ now: 0 });
      yield* state.update((main) => ({ ...main, tasks: TaskStateSyntax.openForm(main.tasks, 't' as TaskId, form) }));
      yield* press(/^Select contact/);
      yield* type('nobody like this');
      yield* expectVisible('No contacts found');
      yield* press('Clear search');
      yield* type('business chat');
      yield* press('Business Chat');
      expect(TaskStateSyntax.topForm(state.now().tasks)?.formCustomer?.tpe.__tpe).toBe('AnonymousBusinessChat');
    }),
  ));

test("shows colleagues' changes when the list becomes visible again some minutes later", async () => {
  const server = await openServer({ fresh: true, sendsInitialState: true });
  const [ann, petr] = [await signInUser('ann', server), await signInUser('petr', server)];
  const { addressBook } = petr.runtime.routing;
  const abId = petr.user.ccId as Id as AddressBookId;
  const person = (lastName: string) => ({ __tpe: 'Person', lastName }) as const;
  const { id: contactId } = (await Effect.runPromise(
    addressBook.createContact(abId, {
      ...ContactSyntax.blankContact(abId as Id as ContactId),
      tpe: person('Aaa'),
      phoneNumbers: [],
      emails: [],
    }),
  ))!;
  showMainScreen(ann);
  await button('Menu').click();
  await button('Address book').click();
  await expect.element(button('Aaa')).toBeVisible();
  await button('Filter').click();
  const update = { __tpe: 'ContactTypeUpdate', current: person('Aaa'), update: person('Aab') } as const;
  await Effect.runPromise(addressBook.updateContact(abId, { contactId, updates: [update] }));
  const now = Date.now();
  const clock = vi.spyOn(Date, 'now').mockReturnValue(now + 6 * 60_000);
  await button('Back').click();
  await expect.element(button('Aab')).toBeVisible();
  await expect.element(button('Aaa')).not.toBeInTheDocument();
  clock.mockRestore();

  await button('Filter').click();
  await page.getByRole('checkbox', { name: 'Persons' }).click();
  await button('Filter').last().click();
  await expect.element(button('Aab')).not.toBeInTheDocument();
  await button('Groups: Clear filter').click();
  await expect.element(button('Aab')).toBeVisible();
  await server.kill();
});

test('calls the typed number in dial mode, or a number of the pressed contact', () =>
  runWithTestClock(
    Effect.gen(function* () {
      const { runtime, state } = yield* openScreen(
        { __tpe: 'AddressBook' },
        {
          callService: { callNumber: record },
          calls: {
            dialEndPoint: ({ numberOrUser }: { readonly numberOrUser?: object }, name: string) =>
              record([name, numberOrUser]),
          },
        },
      );
      const { addressBookId } = state.now().addressBook;
      const make = (lastName: string, ...numbers: readonly string[]) =>
        runtime.routing.addressBook.createContact(addressBookId, {
          ...{ tpe: { __tpe: 'Person', lastName }, relation: new Set(), skills: new Set(), hashTags: new Map() },
          ...{ emails: [], phoneNumbers: numbers.map((phone) => [{ __tpe: 'Mobile' }, phone]) },
        });
      const two = (yield* make('Zzz', '+420601999112', '+420601999113'))!;
      const dialMode = page.getByRole('switch', { name: 'Dial a number' });
      yield* Effect.promise(() => dialMode.click());

      yield* type('112');
      yield* expectVisible('Zzz');
      yield* press(/^Call$/);
      expect(done.splice(0)).toEqual(['112']);

      yield* type('999112');
      yield* expectVisible('+420601999112');
      yield* type('999113');
      yield* expectVisible('+420601999113');

      const field = page.getByRole('textbox');
      yield* type('');
      yield* Effect.promise(() => userEvent.type(field, '601 999 113'));
      yield* Effect.promise(() => expect.element(field).toHaveValue('601 999 113'));
      yield* expectVisible('+420601999113');
      yield* press(/^Call$/);
      const detail = { __tpe: 'ContactSingle', contactId: two.id };
      expect(done.splice(0)).toEqual([detail, ['Zzz', { L: '+420601999113' }]]);

      yield* press('Call Zzz');
      yield* press(/^\+420601999112/);
      expect(done.splice(0)).toEqual([detail, ['Zzz', { L: '+420601999112' }]]);

      yield* type('filip');
      yield* press(/^Call Filip .* Quelvan$/);
      const opened = expect.objectContaining({ __tpe: 'ContactSingle' });
      expect(done.splice(0)).toEqual([opened, [expect.stringMatching(/^Filip/), undefined]]);

      yield* Effect.promise(() => dialMode.click());
      yield* Effect.promise(() => expect.element(dialMode).not.toBeChecked());
      yield* press(/^Filip .* Quelvan$/);
      expect(done).toEqual([opened]);
    }),
  ));

test('renders only the changed contact again after reloading 10,000 contacts', async () => {
  const contacts = Array.from(
    { length: 10_000 },
    (_, n): Contact => ({
      ...ContactSyntax.blankContact(`c${n}` as ContactId),
      tpe: { __tpe: 'Person', lastName: `Novák ${10_000 + n}` },
    }),
  );
  const loggedUser = makeLoggedUser();
  const list = makeContactListOps({
    abId: 'ab' as AddressBookId,
    loggedUser,
    routing: {
      queryContacts: (_, query) => {
        const from = 'page' in query ? Number(query.page) : 0;
        const to = from + query.count;
        const result = contacts.slice(from, to).map((contact) => ({ ...contact }));
        return Effect.succeed({ result, ...(to < contacts.length && { next: String(to) }) });
      },
    },
  });
  for (let page = 0; page * 30 < contacts.length; page++) await Effect.runPromise(list.loadMore);
  const draws = vi.spyOn(ContactListItem.prototype, 'render');
  const drawn = () =>
    draws.mock.contexts.map((row) => (row as unknown as { props: ContactListItem }).props.contact.id as string);
  const { screen: Screen } = addressBookScreen;
  const runtime = { addressBook: { contactList: () => Effect.succeed(list) }, navigator: {} };
  mountInSession(<Screen route={{ __tpe: 'AddressBook' }} />, { runtime });
  await expect.element(button('Novák 10003')).toBeVisible();
  const before = new Set(drawn());
  draws.mockClear();
  contacts[3] = { ...contacts[3]!, tpe: { __tpe: 'Person', lastName: 'Novák 10003a' } };
  await Effect.runPromise(loggedUser.update((user) => ({ ...user, connectionId: 'cx' as CxId })));
  await Effect.runPromise(list.refreshIfNeeded);
  await expect.element(button('Novák 10003a')).toBeVisible();
  // Ignores rows that are rendered for the first time: the list may still be adding them below the visible part.
  expect(drawn().filter((id) => before.has(id))).toEqual(['c3']);
  draws.mockRestore();
});
