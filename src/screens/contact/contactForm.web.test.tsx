import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { ccId } from '../../../standin/company/configuration';
import { type Phone, startPhone } from '../../../standin/testPhone';
import { mount } from '../../../test/mount';
import { Effect, type Scope } from '../../effect';
import * as ContactQuerySyntax from '../../messages/contact/ContactQuerySyntax';
import { RuntimeContext } from '../../ui/framework/component';
import { CurrentSession } from '../../ui/framework/useSessionState';
import { ContactAddScreen } from './ContactAddScreen';
import { onContactFormEvent } from './editContact';

for (const level of ['error', 'info'] as const) vi.spyOn(console, level).mockImplementation(() => {});

const live = (test: Effect.Effect<void, unknown, Scope.Scope>) => Effect.runPromise(Effect.scoped(test));
const field = (name: string | RegExp) => page.getByRole('textbox', { name });
const see = (step: () => Promise<unknown>) => Effect.promise(step);
const press = (name: string) => see(() => page.getByRole('button', { name }).click());

const find = ({ routing }: Phone, fullText: string) =>
  Effect.map(
    routing.addressBook.queryContacts(ccId, { query: { ...ContactQuerySyntax.empty, fullText }, count: 9 }),
    ({ result }) => result[0]!,
  );

test('a colleague changes the contact that is open in a form: both see it, and nothing typed is lost', () =>
  live(
    Effect.gen(function* () {
      const ann = yield* startPhone('ann', { fresh: true });
      const jana = yield* startPhone('jana', { beside: ann.server });
      const { id, phoneNumbers } = yield* find(ann, 'whitfield');
      const [edit, janas] = [yield* ann.addressBook.contactOps(ccId, id), yield* jana.addressBook.contactOps(ccId, id)];
      yield* edit!.beginEdit;
      mount(
        <RuntimeContext value={ann}>
          <CurrentSession value={ann.session}>
            <ContactAddScreen addressBookId={ccId} newContactId={id} signal={onContactFormEvent(ann.session, id)} />
          </CurrentSession>
        </RuntimeContext>,
      );
      const number = field('Phone').first();
      yield* see(() => expect.element(number).toHaveValue(phoneNumbers[0]!.phone));
      yield* see(() => userEvent.fill(number, '601 99'));

      yield* janas!.beginEdit;
      yield* janas!.phones.put(9, { phone: '601 111 222' });
      yield* janas!.modifyEditState((held) => ({
        ...held,
        contact: { ...held.contact, address: { street: 'Dlouhá 1' } },
      }));
      yield* janas!.saveEdit;
      yield* see(() => expect.element(field(/^Street/)).toHaveValue('Dlouhá 1'));
      yield* see(() => expect.element(number).toHaveFocus());
      yield* see(() => userEvent.keyboard('9 888'));
      yield* see(() => expect.element(number).toHaveValue('601 999 888'));

      yield* ann.fails({ path: '^/contact/update/', fault: { status: 500 } });
      yield* press('Submit');
      yield* see(() => expect.element(page.getByText(/^The contact was not saved/)).toBeVisible());
      yield* press('Submit');
      yield* see(() => expect.element(number).not.toBeInTheDocument());
      const stored = yield* find(ann, 'whitfield');
      expect(stored.address?.street).toBe('Dlouhá 1');
      expect(stored.phoneNumbers.map(({ phone }) => phone)).toEqual([
        '+420601999888',
        ...phoneNumbers.slice(1).map(({ phone }) => phone),
        '+420601111222',
      ]);
    }),
  ));
