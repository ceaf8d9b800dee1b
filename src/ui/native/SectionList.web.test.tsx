import { useState } from 'react';
import { Text, View } from 'react-native';
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { mount } from '../../../test/mount';
import { Effect } from '../../effect';
import { Pure } from '../framework/kinds';
import { SectionList } from './SectionList';

const drawn: number[] = [];
const Row = Pure<{ readonly id: number; readonly state: string }>()({
  displayName: 'Row',
  render: ({ props: { id, state } }) => {
    drawn.push(id);
    return (
      <Text style={{ height: 48 }}>
        Ann {id}: {state}
      </Text>
    );
  },
});
const everyone = Array.from({ length: 300 }, (_, id) => ({ id, state: 'free' }));

test('of many rows a change draws only its own, and the last one can be reached', async () => {
  const reached = vi.fn();
  // biome-ignore lint/correctness/noComponentHookFactories: mounted once
  const Team = () => {
    const [state, setState] = useState('free');
    return (
      <View style={{ flex: 1 }}>
        <Text onPress={() => setState('busy')}>Push</Text>
        <SectionList
          aria-label="Team"
          sections={[{ meta: 'Sales', data: everyone.map((row) => (row.id === 7 ? { ...row, state } : row)) }]}
          keyExtractor={({ id }) => String(id)}
          renderItem={({ item }) => <Row {...item} />}
          renderSectionHeader={({ section }) => <Text>{section.meta}</Text>}
          onEndReached={() => Effect.sync(reached)}
        />
      </View>
    );
  };
  mount(<Team />);
  await expect.element(page.getByText('Ann 7: free')).toBeVisible();
  await page.getByText('Push').click();
  await expect.element(page.getByText('Ann 7: busy')).toBeVisible();
  expect(drawn.filter((id, index) => drawn.indexOf(id) < index)).toEqual([7]);
  expect(drawn.length).toBeLessThan(200);

  const list = page.getByLabelText('Team').element();
  const scrolledToLast = () => {
    list.scrollTop = list.scrollHeight;
    expect(page.getByText('Ann 299: free').query()).not.toBeNull();
  };
  await vi.waitFor(scrolledToLast, { timeout: 10_000 });
  await vi.waitFor(() => expect(reached).toHaveBeenCalled());
});
