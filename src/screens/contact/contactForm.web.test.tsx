import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { openServer } from '../../../standin/client';
import { ccId } from '../../../standin/company/configuration';
import { showMainScreen, signInUser } from '../../../test/mainScreen';
import { silenceConsole } from '../../../test/silenceConsole';
import { Effect } from '../../effect';
import * as ContactQuerySyntax from '../../messages/contact/ContactQuerySyntax';
import { withAddressPart } from '../../services/addressbook/EditState';

silenceConsole();

const { runPromise } = Effect;
const button = (name: string | RegExp) => page.getByRole('button', { name });
const press = (name: string | RegExp) => button(name).click();
const field = (name: string | RegExp) => page.getByRole('textbox', { name });
const heading = (name: string | RegExp) => page.getByRole('heading', { name });

/** Signs in Ann and Jana, each with a runtime of her own, and shows Ann's app. */
const setUp = async () => {
  const server = await openServer({ fresh: true, sendsInitialState: true });
  const [ann, jana] = [await signInUser('ann', server), await signInUser('jana', server)];
  showMainScreen(ann);
  await expect.element(button('Menu')).toBeVisible();
  return {
    ...{ server, ann, jana },
    find: async (fullText: string) => {
      const query = { query: { ...ContactQuerySyntax.empty, fullText }, count: 9 };
      return (await runPromise(jana.runtime.routing.addressBook.queryContacts(ccId, query))).result;
    },
  };
};

test("merges a colleague's changes into the open contact form without losing typed text", async () => {
  const { server, ann, jana, find } = await setUp();
  const { id, phoneNumbers } = (await find('whitfield'))[0]!;
  await runPromise(ann.runtime.navigator.push({ __tpe: 'ContactSingle', contactId: id }));
  await press('Edit');
  const number = field('Phone').first();
  await expect.element(number).toHaveValue(phoneNumbers[0]!.phone);
  await userEvent.fill(number, '601 99');

  const janasEdit = (await runPromise(jana.runtime.addressBook.contactOps(ccId, id)))!;
  await runPromise(janasEdit.beginEdit);
  await runPromise(janasEdit.phones.put(9, { phone: '601 111 222' }));
  await runPromise(janasEdit.modifyEditState((edit) => withAddressPart(edit, 'street', 'Dlouhá 1')));
  await runPromise(janasEdit.saveEdit);
  await expect.element(field(/^Street/)).toHaveValue('Dlouhá 1');
  await expect.element(number).toHaveFocus();
  await userEvent.keyboard('9 888');
  await expect.element(number).toHaveValue('601 999 888');

  await server.simulateFault({ path: '/contact/update/', fault: { status: 500 } });
  await press('Submit');
  await expect.element(page.getByText(/^The contact was not saved/)).toBeVisible();
  await press('Submit');
  await expect.element(button('Edit')).toBeVisible();
  const [stored] = await find('whitfield');
  expect(stored).toMatchObject({ address: { street: 'Dlouhá 1' } });
  const others = phoneNumbers.slice(1).map(({ phone }) => phone);
  expect(stored!.phoneNumbers.map(({ phone }) => phone)).toEqual(['+420601999888', ...others, '+420601111222']);
  await server.kill();
});

test('creates a contact by keyboard, asks before leaving the form, and shows the saved contact', async () => {
  const { server, find } = await setUp();
  await press('Menu');
  await press('Address book');
  await press('Add new contact');
  await expect.element(button('Submit')).toBeDisabled();
  await page.getByRole('radio', { name: 'Person' }).click();
  await userEvent.fill(field(/^Name/), 'Olga Malá');
  await userEvent.keyboard('{Enter}{Enter}601999888{Enter}{Enter}o@m.cz');
  await field('City').fill('Brno');
  await button('Label: Work').first().click();
  await field('Add custom label').fill('Studio');
  await press('Back');
  await press('Keep editing');
  await press('Submit');
  await expect.element(button('Label: Studio')).toBeVisible();

  await press('Back');
  await expect.element(heading('Discard your changes?')).toBeVisible();
  await press('Keep editing');
  await press('Submit');
  await expect.element(heading('Olga Malá')).toBeVisible();
  expect(await find('olga mala')).toMatchObject([
    {
      tpe: { __tpe: 'Person', firstName: 'Olga', lastName: 'Malá' },
      phoneNumbers: [{ phone: '+420601999888' }],
      emails: [{ tpe: { __tpe: 'Custom', tag: 'Studio' }, email: 'o@m.cz' }],
      address: { street: '', city: 'Brno' },
    },
  ]);
  await press('Back');
  await expect.element(button('Add new contact')).toBeVisible();
  await server.kill();
});

test('does not restore discarded changes when the contact is opened again', async () => {
  const { server, ann, find } = await setUp();
  const { id } = (await find('whitfield'))[0]!;
  const open = () => runPromise(ann.runtime.navigator.push({ __tpe: 'ContactSingle', contactId: id }));
  await open();
  await press('Edit');
  await field(/^City/).fill('Brno');
  await press('Cancel');
  await press('Keep editing');
  await expect.element(button('Keep editing')).not.toBeInTheDocument();
  await server.simulateFault({ path: '/contact/update/', fault: { status: 500 } });
  await press('Submit');
  await expect.element(page.getByText(/^The contact was not saved/)).toBeVisible();
  await press('Back');
  await press('Discard');
  await expect.element(button('Submit')).not.toBeInTheDocument();
  await open();
  await expect.element(button('Edit')).toBeVisible();
  await press('Edit');
  await expect.element(field(/^City/)).not.toHaveValue('Brno');
  await server.kill();
});

test('does not ask whether to discard a contact that is being saved, and reports the result', async () => {
  const { server, ann, find } = await setUp();
  const { id } = (await find('whitfield'))[0]!;
  await runPromise(ann.runtime.navigator.push({ __tpe: 'ContactSingle', contactId: id }));
  await press('Edit');
  await field(/^City/).fill('Brno');
  await server.simulateFault({ path: '/contact/update/', fault: 'held' });
  await press('Submit');
  await press('Back');
  await expect.element(field(/^City/)).not.toBeInTheDocument();
  await server.release();
  await press(/^The contact was saved. \(.*Whitfield\) Open$/);
  await expect.element(page.getByText('Brno')).toBeVisible();
  await press('Back');

  await press('Menu');
  await press('Address book');
  await press('Add new contact');
  await field('Phone').fill('601 999 888');
  await server.simulateFault({ path: '/contact/create/', fault: 'never' });
  // Prevents the app from checking whether the contact was created.
  await server.simulateFault({ path: '/contact/query/', fault: { status: 403 }, times: 9 });
  await press('Submit');
  await press('Back');
  await expect.element(field('Phone')).not.toBeInTheDocument();
  await press(/^No response from the server.*Open$/);
  await expect.element(field('Phone').first()).toHaveValue('+420601999888');
  await press('Back');
  await press('Discard');
  await expect.element(button('Add new contact')).toBeVisible();
  await server.kill();
});

test('reports that a contact was not saved, even if another of its tabs is open', async () => {
  const { server, ann, find } = await setUp();
  const { id } = (await find('whitfield'))[0]!;
  await runPromise(ann.runtime.navigator.push({ __tpe: 'ContactSingle', contactId: id }));
  await press('Edit');
  await field(/^City/).fill('Brno');
  await server.simulateFault({ path: '/contact/update/', fault: { status: 500 } });
  // After the failure, the app reloads the contact. This leaves time to open another tab.
  await server.simulateFault({ path: 'include=Merged', fault: 'held', times: 9 });
  await press('Submit');
  await page.getByRole('tab', { name: 'Notes' }).click();
  await server.release();
  await expect.element(button(/^The contact was not saved/)).toBeVisible();
  await server.kill();
});
