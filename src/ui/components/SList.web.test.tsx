import { useState } from 'react';
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { mount } from '../../../test/mount';
import { Effect } from '../../effect';
import { PropsAndSignal } from '../framework/kinds';
import { type ListData, SList, type SListEvent } from './SList';
import { TouchableText } from './TouchableText';

interface Row {
  readonly text: string;
}
const drawn: string[] = [];
const Row = PropsAndSignal<Row, string>()({
  displayName: 'Row',
  render: ({ props: { text }, send }) => {
    drawn.push(text);
    return <TouchableText text={text} signal={() => send(`${text} pressed`)} />;
  },
});
const List = SList({ row: Row, key: ({ text }: Row) => text.slice(0, 3) });

const events: SListEvent<string>[] = [];
let show: (data: ListData<Row>) => void;
const rows = Array.from({ length: 45 }, (_, index) => ({ text: `${100 + index}` }));
const Screen = ({ first }: { readonly first: ListData<Row> }) => {
  const [data, setData] = useState(first);
  show = setData;
  return <List {...data} signal={(event) => Effect.sync(() => void events.push(event))} />;
};
const scroller = () => {
  let element = page.getByText('100').element();
  while (element.scrollHeight <= element.clientHeight) element = element.parentElement!;
  return element;
};

test('a list shows that more is loading, passes on what its rows send, and draws only changed rows', async () => {
  mount(<Screen first={{ items: [], loading: true }} />);
  await expect.element(page.getByRole('progressbar')).toBeVisible();
  show({ items: rows });
  await page.getByText('101').click();
  expect(events.at(-1)).toEqual({ __tpe: 'SLEventSeen', event: '101 pressed' });
  await expect.element(page.getByRole('progressbar')).not.toBeInTheDocument();

  drawn.length = 0;
  show({ items: rows.map((row) => (row.text === '103' ? { text: '103 busy' } : row)) });
  await expect.element(page.getByText('103 busy')).toBeVisible();
  expect(drawn).toEqual(['103 busy']);
});

test('it asks for more at its end, and goes back to the top each time it is told to', async () => {
  mount(<Screen first={{ items: rows }} />);
  await expect.element(page.getByText('100')).toBeVisible();
  events.length = 0;
  for (const length of [44, 43]) {
    scroller().scrollTop = 5000;
    await vi.waitFor(() => expect(events).toContainEqual({ __tpe: 'SLEndReached' }));
    show({ items: rows.slice(0, length), scrollToTop: true });
    await vi.waitFor(() => expect(scroller().scrollTop).toBe(0));
  }
});
