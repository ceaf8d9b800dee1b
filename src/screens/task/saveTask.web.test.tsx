import { expect, test } from 'vitest';
import { workspaces } from '../../../standin/company/configuration';
import { makeTask, noScreens } from '../../../test/desk';
import { runWithTestClock, startPhone, until } from '../../../test/phone';
import { silenceConsole } from '../../../test/silenceConsole';
import { Effect } from '../../effect';
import { submitTask } from './saveTask';

silenceConsole();

test('finds the created task after a lost response, even if the user has since switched to another workspace', () =>
  runWithTestClock(
    Effect.gen(function* () {
      const { session, userStates, navigator, simulateFault } = yield* startPhone('jana', { fresh: true });
      const { state, userId, untilOutcomeKnown } = session;
      const workIn = ({ id }: { readonly id: typeof workspaces.care.id }) =>
        Effect.gen(function* () {
          yield* userStates.setWorkspace(userId, id, untilOutcomeKnown);
          yield* until(() => expect(Effect.runSync(userStates.activeWorkspace)).toBe(id));
        });
      yield* navigator.register(noScreens);
      yield* workIn(workspaces.care);
      yield* simulateFault({ path: '/task/create', fault: 'lost', times: 3 });
      // Prevents the app from checking whether the task was created.
      yield* simulateFault({ path: '/task/details', fault: { status: 403 } });
      yield* makeTask({ session }, 'Call back');
      const [[taskId, form] = []] = state.now().tasks.forms;
      expect(form).not.toHaveProperty('progress');

      yield* workIn(workspaces.support);
      yield* submitTask(session, { __tpe: 'TaskAdd', taskId: taskId! });
      expect(state.now().tasks.forms.get(taskId!)).toHaveProperty('progress', 'Saved');
    }),
  ));
