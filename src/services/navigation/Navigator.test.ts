import { expect, test } from 'vitest';
import { Effect } from '../../effect';
import type { TaskId } from '../../messages/shared/Ids';
import { type MainScreenNavigation, makeNavigator } from './Navigator';
import { currentSection, type NavigationState } from './Route';

const taskId = '11111111-1111-11e0-8000-000000000000' as TaskId;

test('passes commands to the latest main screen, and fails if there is none', async () => {
  const navigator = makeNavigator();
  await expect(Effect.runPromise(navigator.popOrExit)).rejects.toThrow('No registered Navigator.');
  await Effect.runPromise(navigator.openDrawer('right'));

  const done: [string, unknown][] = [];
  const mainScreen = (name: string): MainScreenNavigation => ({
    execute: (command) =>
      command.__tpe === 'Replace'
        ? Effect.die(new Error('no screen'))
        : Effect.sync(() => done.push([name, command]) > 0),
    keepFormReachable: () => Effect.undefined,
    openDrawer: (drawer) => Effect.sync(() => void done.push([name, drawer])),
  });
  await Effect.runPromise(navigator.register(mainScreen('first')));
  await Effect.runPromise(navigator.popOrExit);
  await Effect.runPromise(navigator.register(mainScreen('second')));
  await Effect.runPromise(navigator.push({ __tpe: 'TaskEdit', taskId }));
  await Effect.runPromise(navigator.openDrawer('right'));
  expect(done).toEqual([
    ['first', { __tpe: 'PopOrExit' }],
    ['second', { __tpe: 'Push', route: { __tpe: 'TaskEdit', taskId } }],
    ['second', 'right'],
  ]);
  await expect(Effect.runPromise(navigator.replace(() => true, { __tpe: 'TaskDetail', taskId }))).rejects.toThrow(
    'no screen',
  );
});

test.each<[string, NavigationState, string]>([
  ['an empty stack', [], 'Team'],
  ['a task above the task list', [{ __tpe: 'Team' }, { __tpe: 'Tasks' }, { __tpe: 'TaskDetail', taskId }], 'Tasks'],
  ['a task above the team', [{ __tpe: 'Team' }, { __tpe: 'TaskDetail', taskId }], 'Team'],
  ['one section above another', [{ __tpe: 'Team' }, { __tpe: 'Tasks' }, { __tpe: 'Groups' }], 'Groups'],
])('finds the current menu section of %s', (_, routes, expected) => {
  expect(currentSection(routes)).toBe(expected);
});
