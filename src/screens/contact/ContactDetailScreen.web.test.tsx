import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { openServer } from '../../../standin/client';
import { ccId } from '../../../standin/company/configuration';
import { showMainScreen, signInUser } from '../../../test/mainScreen';
import { silenceConsole } from '../../../test/silenceConsole';
import type { Id } from '../../core/Id';
import { Effect } from '../../effect';
import * as ContactQuerySyntax from '../../messages/contact/ContactQuerySyntax';
import type { ContactId, UserId } from '../../messages/shared/Ids';
import * as Files from '../../platform/Files';
import { getIdForTimestamp, getIdNow } from '../../platform/IdSource';
import { makeUploadTarget } from '../../services/files/makeUploadTarget';
import type { MobileRuntime } from '../../services/MobileRuntime';

silenceConsole();

const { runPromise } = Effect;
const button = (name: string | RegExp) => page.getByRole('button', { name });
const press = (name: string | RegExp) => button(name).click();
const tab = (name: string) => page.getByRole('tab', { name }).click();
const text = (what: string | RegExp) => page.getByText(what).last();
const input = page.getByRole('textbox', { name: 'Write a note' });

const find = async ({ routing }: MobileRuntime, fullText: string) => {
  const query = { query: { ...ContactQuerySyntax.empty, fullText }, count: 9 };
  return (await runPromise(routing.addressBook.queryContacts(ccId, query))).result[0]!;
};

/** Shows Ann's app, and opens a contact for Jana. Jana uses another server, so that faults affect only Ann. */
const setUp = async () => {
  const server = await openServer({ fresh: true, sendsInitialState: true });
  const beside = await openServer({ beside: server, sendsInitialState: true });
  const [ann, jana] = [await signInUser('ann', server), await signInUser('jana', beside)];
  await runPromise(jana.runtime.loggedUser.update((user) => ({ ...user, user: jana.user.userId })));
  const contact = await find(jana.runtime, 'whitfield');
  showMainScreen(ann);
  await expect.element(button('Menu')).toBeVisible();
  const open = (contactId: ContactId) => runPromise(ann.runtime.navigator.push({ __tpe: 'ContactSingle', contactId }));
  return {
    ...{ server, ann, contact, open },
    janasContact: (await runPromise(jana.runtime.addressBook.openContact(ccId, contact.id)))!,
    /** Pushes an update of the contact to Ann. Used for changes that the app cannot make, such as a deactivation. */
    push: (field: object) => {
      const update = { __tpe: 'Field', field };
      const data = { __tpe: 'ContactContentUpdate', abId: ccId, contactId: contact.id, update };
      return server.sendFrame(JSON.stringify({ __tpe: 'ContactContentUpdate', data }));
    },
    end: async () => {
      await beside.kill();
      await server.kill();
    },
  };
};

test("shows a colleague's changes to a contact at once, both in its details and in its history", async () => {
  const { contact, open, janasContact, push, end } = await setUp();
  await open(contact.id);
  await expect.element(text('Blackwood Interiors')).toBeVisible();
  await expect.element(page.getByRole('heading', { name: 'Sarah Whitfield' })).toBeVisible();
  await tab('History');
  await expect.element(text('Contact created')).toBeVisible();

  await runPromise(janasContact.contactOps.beginEdit);
  await runPromise(janasContact.contactOps.phones.put(9, { tpe: { __tpe: 'Fax' }, phone: '+420601999888' }));
  await runPromise(janasContact.contactOps.saveEdit);
  await expect.element(text('+420601999888 (Fax)')).toBeVisible();
  await tab('Details');
  await expect.element(button(/^\+420601999888/)).toBeVisible();

  const { phones, beginEdit, saveEdit } = janasContact.contactOps;
  const saveWith = (edit: Effect.Effect<void>) => runPromise(Effect.andThen(beginEdit, Effect.andThen(edit, saveEdit)));
  const [first] = (await runPromise(janasContact.contact.get))!.contact.phoneNumbers;
  const isThere = (times: number) => expect.poll(() => button(first!.phone).elements()).toHaveLength(times);
  await saveWith(phones.put(9, first!));
  await isThere(2);
  await saveWith(phones.remove(0));
  await isThere(1);

  const by = (await runPromise(janasContact.contact.get))!.contact.id as unknown as UserId;
  await push({ __tpe: 'DeactivatedUpdated', rsn: { __tpe: 'Deactivated', by, at: 0, reason: 'Left the firm' } });
  await expect.element(page.getByText('This contact was deactivated. Left the firm')).toBeVisible();
  await end();
});

test("keeps typed notes after failures and navigation, and shows a colleague's note on the same contact", async () => {
  const { server, contact, open, janasContact, end } = await setUp();
  const seen = (what: string) => page.getByText(what, { exact: true }).elements().length;
  await open(contact.id);
  await tab('Notes');
  const textContent = { content: 'She asked for a quote', isPrivate: false };
  const id = (await runPromise(getIdNow)) as Id;
  await runPromise(
    janasContact.notes.sendPendingNote({ id, content: { __tpe: 'TextNote', textContent, hashTags: new Set() } }),
  );
  await expect.element(text('She asked for a quote')).toBeVisible();

  await server.simulateFault({ path: '/note/', fault: { status: 500 } });
  await input.fill('Call back on Monday #vip');
  await press('Add');
  await expect.element(page.getByRole('alert')).toHaveTextContent('Not sent');
  await expect.element(input).toHaveValue('');
  await input.fill('at noon');
  await press('Remove');
  await expect.element(input).toHaveValue('Call back on Monday #vip\nat noon');
  await input.fill('Call back on Monday #vip');
  await server.simulateFault({ path: '/note/', fault: { status: 500 } });
  await press('Add');
  await press('Send again');
  await expect.element(page.getByRole('alert')).not.toBeInTheDocument();
  await expect.element(text('#vip')).toBeVisible();

  await press('Edit');
  await expect.element(input.first()).toHaveFocus();
  await input.first().fill('Call back on Tuesday');
  await input.last().fill('And tomor');
  await tab('Details');
  await press('Blackwood Interiors');
  await expect.element(page.getByRole('heading', { name: 'Members' })).toBeVisible();
  await press('Back');
  await press('Back');
  await open(contact.id);
  await tab('Notes');
  await expect.element(input.last()).toHaveValue('And tomor');
  await expect.element(input.first()).toHaveValue('Call back on Tuesday');
  await server.simulateFault({ path: '/note/', fault: { status: 500 } });
  await press(/^Save$/);
  await expect.element(text(/^Your note was not saved/)).toBeVisible();
  await press(/^Save$/);
  await expect.element(text('Call back on Tuesday')).toBeVisible();
  await expect.element(button('Edit')).toBeVisible();
  expect(['She asked for a quote', 'Call back on Tuesday'].map(seen)).toEqual([1, 1]);
  await end();
});

test('reports a file whose contact was deleted, and lets the user remove the file on the contact screen', async () => {
  const { ann, end } = await setUp();
  const { outgoingFiles } = ann.runtime;
  const uri = '/cache/plan.txt';
  await runPromise(Files.writeText(uri, 'plan'));
  const [id, gone] = [(await runPromise(getIdNow)) as Id, (await runPromise(getIdForTimestamp(1))) as ContactId];
  const file = { fileName: 'plan.txt', type: 'text/plain', uri, fileSize: 4, about: 'Zedek' };
  await runPromise(
    outgoingFiles.send({ ...file, ...makeUploadTarget({ __tpe: 'ContactNote' }, id), noteOn: [ccId, gone] }),
  );
  await press(/^Not sent: plan.txt\..*\(Zedek\)/);
  await expect.element(text('This contact is no longer available.')).toBeVisible();
  await press('Remove plan.txt');
  await expect.poll(outgoingFiles.now).toEqual([]);
  await end();
});

test('discards the changes to a contact and closes it when the user leaves the form', async () => {
  const { ann, contact, open, end } = await setUp();
  const getAddressBookData = () =>
    runPromise(Effect.flatMap(ann.runtime.addressBook.source.subscribe, ({ next }) => next));
  await open(contact.id);
  await press('Edit');
  await page.getByRole('textbox').nth(1).fill('Director');
  await tab('Notes');
  await press('Back');
  await press('Discard');
  await expect.element(button('Menu')).toBeVisible();
  await expect.poll(async () => (await getAddressBookData()).contacts.size).toBe(0);
  await open(contact.id);
  await expect.element(text('office manager')).toBeVisible();
  await end();
});

test('retries loading a contact on request, and calls the pressed number', async () => {
  const { server, ann, open, end } = await setUp();
  // The app has not loaded this contact yet, because no notification mentions him.
  const contact = await find(ann.runtime, 'matthew fletcher');
  await server.simulateFault({ path: `^/contact/${contact.id}`, fault: { status: 500 } });
  await open(contact.id);
  await expect.element(text(/^This could not be loaded\.$/)).toBeVisible();
  await press('Try again');
  const call = vi.spyOn(ann.runtime.callService, 'dial').mockReturnValue(Effect.succeed(undefined));
  const number = contact.phoneNumbers[1]!.phone;
  await press(new RegExp(`^\\${number}`));
  await press(/^Call/);
  const called = { __tpe: 'ContactTarget', contactId: contact.id };
  expect(call.mock.calls.map(([target]) => target)).toMatchObject([{ ...called, specificTarget: { number } }, called]);
  expect(call.mock.calls[1]![0]).not.toHaveProperty('specificTarget');
  await end();
});
