import { useState } from 'react';
import { Text, View } from 'react-native';
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { mount } from '../../../test/mount';
import { Effect } from '../../effect';
import { Pure } from '../framework/kinds';
import { SectionList } from './SectionList';

interface Row {
  readonly id: number;
  readonly state: string;
}
const Row = Pure<Row>()({
  displayName: 'Row',
  render: ({ props }) => (
    <Text style={{ height: 48 }}>
      Ann {props.id}: {props.state}
    </Text>
  ),
});

test('of 1,000 rows a change draws only its own, and the end can be reached', async () => {
  const draws = vi.spyOn(Row.prototype, 'render');
  const reached = vi.fn();
  // biome-ignore lint/correctness/noComponentHookFactories: mounted once
  const Team = () => {
    const [rows, setRows] = useState(() => Array.from({ length: 1000 }, (_, id) => ({ id, state: 'free' })));
    return (
      <View style={{ flex: 1 }}>
        <Text onPress={() => setRows((before) => before.with(7, { id: 7, state: 'busy' }))}>Push</Text>
        <SectionList
          aria-label="Team"
          sections={[{ meta: 'Team', data: rows }]}
          keyExtractor={(row) => String(row.id)}
          renderItem={({ item }) => <Row {...item} />}
          renderSectionHeader={({ section }) => <Text>{section.meta}</Text>}
          onEndReached={() => Effect.sync(reached)}
        />
      </View>
    );
  };
  mount(<Team />);
  await expect.element(page.getByText('Ann 7: free')).toBeVisible();
  await vi.waitFor(async () => {
    const before = draws.mock.calls.length;
    await new Promise((done) => setTimeout(done, 200));
    expect(draws.mock.calls.length).toBe(before);
  });
  const before = draws.mock.calls.length;
  console.log(before);
  await page.getByText('Push').click();
  await expect.element(page.getByText('Ann 7: busy')).toBeVisible();
  expect(draws.mock.calls.length - before).toBe(1);

  const list = page.getByLabelText('Team').element();
  const t = performance.now();
  await vi.waitFor(() => {
    list.scrollTop = list.scrollHeight;
    expect(page.getByText('Ann 999: free').query()).not.toBeNull();
  });
  console.log(performance.now() - t);
  await vi.waitFor(() => expect(reached).toHaveBeenCalled());
});
