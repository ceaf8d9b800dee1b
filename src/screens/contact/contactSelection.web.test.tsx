import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { startPhone } from '../../../standin/testPhone';
import { mount } from '../../../test/mount';
import { Effect, type Scope } from '../../effect';
import type { NavigationCommand } from '../../services/navigation/Navigator';
import type { Route } from '../../services/navigation/Route';
import * as EmailStateSyntax from '../../session/EmailStateSyntax';
import * as TaskStateSyntax from '../../session/TaskStateSyntax';
import { RuntimeContext } from '../../ui/framework/component';
import { CurrentSession } from '../../ui/framework/useSessionState';
import { contactRows } from './contactRows';

vi.spyOn(console, 'info').mockImplementation(() => {});

const live = (test: Effect.Effect<void, unknown, Scope.Scope>) => Effect.runPromise(Effect.scoped(test));
const row = (name: string | RegExp) => page.getByRole('button', { name });
const press = (name: string | RegExp) => Effect.promise(() => row(name).click());

const openPicker = (route: Route<'ContactSelector'> | Route<'ContactEmailSelector'>) =>
  Effect.gen(function* () {
    const { session, server: _, ...runtime } = yield* startPhone('ann', { fresh: true });
    let stack: readonly Route[] = [route];
    yield* runtime.navigator.register({
      execute: (command: NavigationCommand) =>
        Effect.sync(() => {
          const closes = command.__tpe === 'PopScreenIf' && stack.some(command.predicate);
          if (closes) stack = [];
          return closes;
        }),
      openDrawer: Effect.void,
      leadsTo: () => true,
    });
    const { prepare, header, screen: Picker } = contactRows[route.__tpe]!;
    yield* prepare!(route as never, session);
    mount(
      <RuntimeContext value={runtime}>
        <CurrentSession value={session}>
          <div style={{ flex: 1, display: 'flex', flexDirection: 'column' }}>
            {header(route as never, session)}
            <Picker route={route as never} />
          </div>
        </CurrentSession>
      </RuntimeContext>,
    );
    return session;
  });
const search = (text: string) => Effect.promise(() => page.getByRole('textbox', { name: 'Search' }).fill(text));

test('a recipient is found without accents and chosen once, with one of several addresses', () =>
  live(
    Effect.gen(function* () {
      const { state, runtime } = yield* openPicker({ __tpe: 'ContactEmailSelector', destination: 'Cc' });
      yield* state.update((held) => ({
        ...held,
        email: EmailStateSyntax.openComposer(held.email, { recipients: new Map() }),
      }));
      yield* press(/^Select contact/);
      yield* search('business chat');
      yield* press('Business Chat');
      const { next: notice } = yield* runtime.notices.source.subscribe;
      expect(yield* notice).toEqual({ text: 'Business Chat has no e-mail address.' });
      yield* search('patkova');
      yield* Effect.promise(() => row(/Dana Pátková/).dblClick());
      const { recipients } = EmailStateSyntax.composer(state.now().email);
      expect([...recipients]).toEqual([['Cc', [[expect.anything(), expect.stringContaining('dana.patkova@')]]]]);
    }),
  ));

test('the customer of a task needs neither number nor address', () =>
  live(
    Effect.gen(function* () {
      const { state } = yield* openPicker({ __tpe: 'ContactSelector' });
      yield* state.update((held) => ({ ...held, tasks: TaskStateSyntax.openForm(held.tasks) }));
      yield* press(/^Select contact/);
      yield* search('nobody like this');
      yield* Effect.promise(() => expect.element(page.getByText('No contacts found')).toBeVisible());
      yield* press('Clear the search');
      yield* search('Business Chat');
      yield* press('Business Chat');
      expect(TaskStateSyntax.form(state.now().tasks).formCustomer?.tpe.__tpe).toBe('AnonymousBusinessChat');
    }),
  ));
