import { flushSync } from 'react-dom';
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { newId } from '../../../standin/company/newId';
import { mountInSession } from '../../../test/inSession';
import { mount } from '../../../test/mount';
import { type Phone, runWithTestClock, startPhone } from '../../../test/phone';
import { silenceConsole } from '../../../test/silenceConsole';
import { completePages, loadingPages } from '../../core/Pages';
import { Effect } from '../../effect';
import type { SavedQueryId } from '../../messages/shared/Ids';
import type { ClientUserTask } from '../../messages/task/ClientUserTask';
import { taskDefaults } from '../../messages/task/taskDefaults';
import { initialTaskState, type TaskState } from '../../session/task/TaskState';
import * as TaskStateSyntax from '../../session/task/TaskStateSyntax';
import { ActivityItem } from '../../ui/components/task/ActivityItem';
import { RuntimeContext } from '../../ui/framework/component';
import type { ScreenDefinition } from '../../ui/framework/ScreenDefinition';
import { CurrentSession } from '../../ui/framework/useSessionState';
import { taskQueryScreen } from './TaskQueryScreen';
import { taskScreen } from './TaskScreen';

silenceConsole();

const { screen: Tasks } = taskScreen;

const asked: unknown[] = [];
const note = (what: unknown) => Effect.sync(() => void asked.push(what));
/** Shows the task list in a stubbed session. `asked` records the list's calls to the session and the navigator. */
const show = (tasks: Partial<TaskState>, items: readonly ClientUserTask[] = []) => {
  asked.length = 0;
  const runtime = {
    addressBook: { getContacts: () => Effect.succeed([]) },
    navigator: { push: note },
  };
  const taskList = {
    loadMore: note('more'),
    selectQuery: () => note('own tasks'),
    changeSearch: (by: (taskState: TaskState) => TaskState) =>
      note(by({ ...initialTaskState, searchText: 'x' }).searchText),
  };
  const listed = { ...initialTaskState.taskList, items, pages: completePages };
  const state = { tasks: { ...initialTaskState, taskList: listed, ...tasks } };
  return mountInSession(<Tasks route={{ __tpe: 'Tasks' }} />, { runtime, state, session: { taskList } });
};
const task = (due: number, label = 'Water the plants'): ClientUserTask => ({
  ...{ ...taskDefaults, id: newId<'Task'>(), label, due: { due } },
  tpe: { __tpe: 'CommonTask', requireConfirm: false, endOfDay: false },
});
const row = (name: RegExp) => page.getByRole('button', { name });

test('marks a task as overdue when its due time passes, or when the device wakes up after that', async () => {
  let now = Date.now();
  const clock = vi.spyOn(Date, 'now').mockImplementation(() => now);
  show({}, [task(now + 3_600_000, 'Call'), task(now - 1, 'Late'), task(now)]); // not sorted by due time
  await expect.element(row(/^Overdue, Task Late/)).toBeVisible();
  const names = row(/Task/)
    .elements()
    .map((one) => one.textContent?.match(/Late|Water|Call/)?.[0]);
  expect(names).toEqual(['Late', 'Water', 'Call']);
  await expect.element(row(/^Open, Task Water/)).toBeVisible();
  now++;
  await expect.element(row(/^Overdue, Task Water/)).toBeVisible();
  await expect.element(row(/^Open, Task Call/)).toBeVisible();
  now += 7_200_000;
  document.dispatchEvent(new Event('visibilitychange'));
  await expect.element(row(/^Overdue, Task Call/)).toBeVisible();
  clock.mockRestore();
});

test('keeps the old results during a new search, unless the response takes too long', async () => {
  const { taskList } = initialTaskState;
  const items = [task(Date.now(), 'Found before')];
  const found = { ...taskList, items, pages: loadingPages, itemsQuery: taskList.query };
  const session = show({ taskList: found });
  await expect.element(row(/Found before/)).toBeVisible();
  const searching = { ...found, query: { ...taskList.query, fullText: 'router' } };
  flushSync(() =>
    Effect.runSync(session.state.update((main) => ({ ...main, tasks: { ...main.tasks, taskList: searching } }))),
  );
  expect(row(/Found before/).query()).not.toBeNull();
  await expect.element(row(/Found before/)).not.toBeInTheDocument();
  await expect.element(page.getByRole('progressbar')).toBeVisible();
});

test('explains why the list is empty, and lets the user clear the search and the filter', async () => {
  show({});
  await expect.element(page.getByText('Nothing is due')).toBeVisible();
  const queryId = 'q' as SavedQueryId;
  const query = { __tpe: 'SavedTaskQuery', queryId, label: 'Complaints', query: {}, default: false } as never;
  show({ savedQueries: new Map([[queryId, query]]), selectedQueryId: queryId, searchText: 'router' });
  await expect.element(page.getByText('Nothing found')).toBeVisible();
  await row(/^“router”: Clear search/).click();
  await row(/^Complaints: Clear filter/).click();
  await row(/^Filter: Complaints/).click();
  await row(/^Add new task/).click();
  expect(asked).toEqual([
    undefined,
    'own tasks',
    { __tpe: 'TaskQueryFilter' },
    expect.objectContaining({ __tpe: 'TaskAdd' }),
  ]);
});

test('re-renders only one row when one of 5,000 tasks changes', async () => {
  const draws = vi.spyOn(ActivityItem.prototype, 'render');
  const drawn = () =>
    draws.mock.contexts.map((drawnRow) => (drawnRow as unknown as { props: ActivityItem }).props.title);
  const taskList = Array.from({ length: 5000 }, (_, n) => task(Date.now() + n * 600_000, `Task ${n}`));
  const session = show({}, taskList);
  await expect.element(row(/Task 3 /)).toBeVisible();
  const before = new Set(drawn());
  draws.mockClear();
  const changed = { ...taskList[3]!, label: 'Renamed' };
  const update = { __tpe: 'UpdateTask', taskId: changed.id, task: changed, updateContact: new Set<never>() } as const;
  Effect.runSync(session.state.update((main) => ({ ...main, tasks: TaskStateSyntax.updateTask(main.tasks, update) })));
  await expect.element(row(/Renamed/)).toBeVisible();
  // Ignores rows that were not rendered before the change, because the list may still be adding rows at the bottom.
  expect(drawn().filter((title) => title === 'Renamed' || before.has(title))).toEqual(['Renamed']);
  draws.mockRestore();
});

test('keeps the scroll position when the list is refreshed, and when tasks are added above', async () => {
  const taskList = Array.from({ length: 200 }, (_, n) => task(Date.now() + n * 3_600_000, `Task ${n}`));
  const session = show({}, taskList);
  await expect.element(row(/Task 1 /)).toBeVisible();
  let list = row(/Task 1 /).element();
  while (list.scrollHeight <= list.clientHeight) list = list.parentElement!;
  list.scrollTop = 60 * 66;
  await expect.element(row(/Task 60 /)).toBeVisible();
  const top = () =>
    row(/Task 60 /)
      .element()
      .getBoundingClientRect().top;
  const before = top();
  const reloadList = (label: string, ...above: readonly ClientUserTask[]) => {
    const reloaded = taskList.map((one) => (one === taskList[61] ? { ...one, label } : { ...one }));
    const replaceItems = (tasks: TaskState) => ({ ...tasks.taskList, items: [...above, ...reloaded] });
    Effect.runSync(
      session.state.update((main) => ({ ...main, tasks: { ...main.tasks, taskList: replaceItems(main.tasks) } })),
    );
    return expect.element(row(new RegExp(label))).toBeVisible();
  };
  await reloadList('Renamed');
  expect(top()).toBeCloseTo(before, 0);
  await reloadList('Renamed again', task(0, 'New'));
  await expect.poll(top).toBeCloseTo(before, 0);
});

const showTo = ({ session, server: _, ...runtime }: Phone, name: 'Tasks' | 'TaskQueryFilter' = 'Tasks') =>
  Effect.gen(function* () {
    const { screen: Screen, header, prepare } = (name === 'Tasks' ? taskScreen : taskQueryScreen) as ScreenDefinition;
    const route = { __tpe: name };
    yield* prepare?.(route, session) ?? Effect.void;
    mount(
      <RuntimeContext value={runtime}>
        <CurrentSession value={session}>
          {header(route, session)}
          <Screen route={route} />
        </CurrentSession>
      </RuntimeContext>,
    );
  });
const sees = (name: RegExp) => Effect.promise(() => expect.element(row(name)).toBeVisible());

test("shows a colleague's changes to a task at once, even after a lost connection", () =>
  runWithTestClock(
    Effect.gen(function* () {
      const ann = yield* startPhone('ann', { fresh: true });
      const petr = yield* startPhone('petr', { beside: ann.server });
      yield* showTo(ann);
      const { savedQueries } = (yield* ann.session.state.get).tasks;
      const complaints = [...savedQueries.values()].find(({ label }) => label === 'Complaints')!;
      yield* ann.session.taskList.selectQuery(complaints.queryId);
      const name = 'Complaint about a late delivery';
      yield* sees(new RegExp(`Task ${name} Complaints`));
      const { id, workspaceId } = (yield* ann.session.state.get).tasks.taskList.items.find(
        ({ label }) => label === name,
      )!;

      const due = new Date(2050, 0, 2, 12).getTime();
      yield* petr.routing.task.editTask(workspaceId, id, [{ __tpe: 'UpdateTaskDue', due: { due } }]);
      yield* Effect.promise(() => expect.element(page.getByText('01/02/2050')).toBeInTheDocument());
      const watched = async () =>
        (await ann.server.requests()).filter(({ path }) => path.includes('task/monitor/')).length;
      const before = yield* Effect.promise(watched);
      yield* Effect.promise(ann.server.cutSockets);
      yield* petr.routing.task.assign(id, due);
      document.dispatchEvent(new Event('visibilitychange')); // reconnects at once instead of waiting for the next retry
      yield* sees(new RegExp(`${name} Petr .* 12:00`));
      yield* Effect.promise(() => expect.poll(watched).toBeGreaterThan(before)); // subscribed again
      yield* petr.routing.task.completeTask(workspaceId, id, { hashTags: new Set() });
      yield* Effect.promise(() => expect.element(row(new RegExp(name))).not.toBeInTheDocument());
    }),
  ));

test('lists the results of a submitted search, and the tasks of a selected saved query', () =>
  runWithTestClock(
    Effect.gen(function* () {
      const ann = yield* startPhone('ann', { fresh: true });
      yield* showTo(ann);
      yield* sees(/E-mail Order 4711/);
      yield* Effect.promise(async () => {
        await row(/^Tasks: Search/).click();
        await page.getByRole('textbox', { name: 'Search' }).fill('internet drops ');
        await userEvent.keyboard('{Enter}');
        await expect.element(row(/E-mail Order 4711/)).not.toBeInTheDocument();
      });
      yield* sees(/E-mail Internet drops/);

      const execute = vi.fn(() => Effect.succeed(true));
      yield* ann.navigator.register({
        execute,
        keepFormReachable: () => Effect.undefined,
        openDrawer: () => Effect.void,
      });
      yield* showTo(ann, 'TaskQueryFilter');
      const choice = (name: string) => page.getByRole('radio', { name });
      yield* Effect.promise(async () => {
        await expect.element(choice('Task assigned to me')).toBeChecked();
        await choice('Missed calls').click();
        await expect.element(choice('Missed calls')).toBeChecked();
      });
      expect(execute).toHaveBeenCalledOnce();
      yield* showTo(ann);
      yield* sees(/^Missed calls: Clear filter/);
      yield* sees(/Missed call Missed .*Zdeněk Dub/);
    }),
  ));
