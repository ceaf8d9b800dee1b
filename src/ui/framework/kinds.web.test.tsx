import { Text } from 'react-native';
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { mountInSession } from '../../../test/inSession';
import { changeField } from '../../core/change';
import { Effect } from '../../effect';
import type { SkillId } from '../../messages/shared/Ids';
import { connectScreen, Pure } from './kinds';

interface Skills {
  readonly title: string;
  readonly chosen: ReadonlySet<SkillId>;
}
const Skills = Pure<Skills>()({
  displayName: 'Skills',
  render: ({ props: { title, chosen } }) => <Text>{`${title}: ${[...chosen].join()}`}</Text>,
});

test('renders a screen again only if a change of the session state changes its properties', async () => {
  const draws = vi.spyOn(Skills.prototype as { render: () => unknown }, 'render');
  const Screen = connectScreen(Skills, ({ title }: { readonly title: string }, { teamFilter }) => ({
    title,
    chosen: new Set(teamFilter.skillFilter.value),
  }));
  const { state } = mountInSession(<Screen route={{ title: 'Chosen' }} />);
  await expect.element(page.getByText('Chosen:')).toBeVisible();
  const before = draws.mock.calls.length;
  const change = (by: Parameters<typeof state.update>[0]) => Effect.runPromise(state.update(by));
  await change((main) => ({ ...main, today: 1 }));
  await change((main) => changeField(main, 'teamFilter', (filter) => ({ ...filter, searchOpen: true })));
  await change((main) =>
    changeField(main, 'teamFilter', (filter) => ({ ...filter, skillFilter: { value: new Set(['sales' as SkillId]) } })),
  );
  await expect.element(page.getByText('Chosen: sales')).toBeVisible();
  expect(draws.mock.calls.length).toBe(before + 1);
});
