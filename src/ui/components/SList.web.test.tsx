import { useState } from 'react';
import { flushSync } from 'react-dom';
import { Text, View } from 'react-native';
import { expect, test, vi } from 'vitest';
import { cdp, page, userEvent } from 'vitest/browser';
import { mountInSession } from '../../../test/inSession';
import { mount } from '../../../test/mount';
import { recordAnnouncements } from '../../../test/recordAnnouncements';
import { failedPages, loadingPages, morePages } from '../../core/Pages';
import { Effect } from '../../effect';
import type { CxId } from '../../messages/shared/Ids';
import { PropsAndSignal } from '../framework/kinds';
import { VisibleContext } from '../framework/useSessionState';
import { Button } from '../native/Button';
import { List as PlainList } from '../native/list/List';
import { TextInput } from '../native/typing/TextInput';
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

const Note = PropsAndSignal<Row, string>()({
  displayName: 'Note',
  render: ({ props: { text } }) => (
    <>
      <Text>{text}</Text>
      <TextInput aria-label={text.slice(0, 3)} />
    </>
  ),
});
const NoteList = SList({ row: Note, key: ({ text }: Row) => text.slice(0, 3), newestLast: true });

const events: SListEvent<string>[] = [];
let show: (data: ListData<Row>) => void;
const rows = Array.from({ length: 90 }, (_, index) => ({ text: `${100 + index}` }));
const Screen = ({ first, kind: Kind = List }: { readonly first: ListData<Row>; readonly kind?: typeof List }) => {
  const [data, setData] = useState(first);
  show = setData;
  const hear = (event: SListEvent<string>) =>
    Effect.sync(() => {
      events.push(event);
      if (event.__tpe === 'SLEndReached') setData((before) => ({ ...before, pages: loadingPages }));
    });
  return <Kind {...data} signal={hear} />;
};
const getScrollView = (text: string) => {
  let element = page.getByText(text).element();
  while (element.scrollHeight <= element.clientHeight && element.parentElement) element = element.parentElement;
  return element;
};

const waitForFrames = async (count: number) => {
  for (let frame = 0; frame < count; frame++) await new Promise(requestAnimationFrame);
};

test('explains why there are no rows, passes on events from rows, and re-renders only changed rows', async () => {
  const again = vi.fn(() => Effect.void);
  const { state } = mountInSession(<Screen first={{ items: [], pages: loadingPages }} />);
  await expect.element(page.getByRole('progressbar')).toBeVisible();
  show({ items: [], empty: { text: 'Nobody', action: { title: 'Show all', onPress: again } } });
  await page.getByRole('button', { name: 'Show all' }).click();
  expect(again).toHaveBeenCalledOnce();
  show({ items: [], pages: failedPages({ reason: 'Unanswered', message: '' }) });
  await page.getByRole('button', { name: 'Try again' }).click();
  expect(events).toEqual([{ __tpe: 'SLEndReached' }]);
  show({ items: [], pages: failedPages({ reason: 'Unanswered', message: '' }) });
  await expect.element(page.getByRole('button', { name: 'Try again' })).toBeVisible();
  await Effect.runPromise(state.update((main) => ({ ...main, connectionId: 'next' as CxId })));
  await vi.waitFor(() => expect(events).toHaveLength(2));

  show({ items: rows });
  await page.getByText('101').click();
  expect(events.at(-1)).toEqual({ __tpe: 'SLEventSeen', event: '101 pressed' });
  await expect.element(page.getByRole('progressbar')).not.toBeInTheDocument();
  drawn.length = 0;
  show({ items: rows.map((row) => (row.text === '103' ? { text: '103 busy' } : row)) });
  await expect.element(page.getByText('103 busy')).toBeVisible();
  expect(drawn).toEqual(['103 busy']);
});

test('renders a row again only if it differs by value, even if all row objects are new', async () => {
  const draw = vi.fn(({ text, is }: { readonly text: string; readonly is: string }) => <Text>{`${text} ${is}`}</Text>);
  let call: (text: string) => void;
  // biome-ignore lint/correctness/noComponentHookFactories: the component is mounted only once
  const Calls = () => {
    const [caller, setCaller] = useState('100');
    call = setCaller;
    const made = rows.map(({ text }) => ({ text, is: text === caller ? 'calls' : 'is free' }));
    return <PlainList rows={made} keyOf={({ text }) => text} renderRow={draw} />;
  };
  mount(<Calls />);
  await expect.element(page.getByText('100 calls')).toBeVisible();
  await expect.element(page.getByText('102 is free')).toBeVisible();
  call!('102');
  await expect.element(page.getByText('102 calls')).toBeVisible();
  const drawn = draw.mock.calls.map(([{ text }]) => text);
  const drawnAgain = drawn.filter((text, index) => drawn.indexOf(text) < index);
  expect(drawnAgain.sort()).toEqual(['100', '102']);
});

test('loads pages until the window is full, and the next page when the user scrolls near the end', async () => {
  const asked = () => events.filter(({ __tpe }) => __tpe === 'SLEndReached').length;
  events.length = 0;
  mount(<Screen first={{ items: [], pages: morePages }} />);
  await vi.waitFor(() => expect(asked()).toBe(1));
  show({ items: rows.slice(0, 3), pages: morePages });
  await vi.waitFor(() => expect(asked()).toBe(2));
  show({ items: rows, pages: morePages });
  await expect.element(page.getByText('110')).toBeVisible();
  expect(asked()).toBe(2);
  await expect.poll(() => getScrollView('100').scrollHeight).toBeGreaterThan(2000);
  const list = getScrollView('100');
  list.scrollTop = 5000;
  await vi.waitFor(() => expect(asked()).toBe(3));
  show({ items: rows, pages: morePages, scrollResetKey: 'another search' });
  await vi.waitFor(() => expect(list.scrollTop).toBe(0));
});

test('shows new rows at the top, and keeps the visible rows in place if the user is further down', async () => {
  mount(<Screen first={{ items: rows.slice(20) }} />);
  await expect.element(page.getByText('120')).toBeVisible();
  show({ items: rows.slice(10) });
  await expect.element(page.getByText('110')).toBeInViewport();

  const list = getScrollView('110');
  list.scrollTop = 400;
  const read = page.getByText('138'); // only rendered after the list has handled the scroll event
  await expect.element(read).toBeVisible();
  const place = () => Math.round(read.element().getBoundingClientRect().top);
  const before = place();
  show({ items: rows });
  await expect.poll(() => list.scrollTop).toBeGreaterThan(500);
  await expect.poll(place).toBe(before);
});

test('with `newestLast`, opens at the end even while rows arrive, and stays in place after scrolling up', async () => {
  const Newest = SList({ row: Row, key: ({ text }: Row) => text, newestLast: true });
  const items = rows.slice(50);
  // Older rows arrive at different moments while the list opens.
  for (let round = 0; round < 12; round++) {
    mount(<Screen first={{ items: items.slice(20) }} kind={Newest} />);
    await vi.waitFor(() => expect(document.querySelector('[data-row]')).not.toBeNull(), { interval: 1 });
    await waitForFrames(round % 3);
    flushSync(() => show({ items }));
    await waitForFrames(10);
    const last = page.getByText('189').query(); // polling would also accept a list that was blank for a while
    expect(last?.getBoundingClientRect().top).toBeLessThan(innerHeight);
  }
  const list = getScrollView('189');
  const height = list.scrollHeight;
  list.scrollTop = 0;
  await expect.element(page.getByText('150')).toBeInViewport();
  show({ items: [...items, { text: '190' }] });
  await expect.poll(() => list.scrollHeight).toBeGreaterThan(height);
  expect(list.scrollTop).toBe(0);
});

test('with `newestLast`, keeps the newest row or the row being edited visible while the keyboard opens', async () => {
  let setKeyboardHeight: (height: number) => void;
  // biome-ignore lint/correctness/noComponentHookFactories: the component is mounted only once
  const Notes = () => {
    const [height, setHeight] = useState(0);
    setKeyboardHeight = setHeight;
    return (
      <View style={{ flex: 1 }}>
        <Screen first={{ items: rows }} kind={NoteList} />
        <View style={{ height }} />
      </View>
    );
  };
  mount(<Notes />);
  const note = (name: string) => page.getByRole('textbox', { name });
  await expect.element(note('189')).toBeInViewport();
  const list = getScrollView('189');
  const resizeKeyboard = async (height: number) => {
    flushSync(() => setKeyboardHeight(height));
    await waitForFrames(20);
    expect(innerHeight - list.getBoundingClientRect().bottom).toBe(height);
  };
  const distance = () =>
    Math.round(list.getBoundingClientRect().bottom - note('185').element().getBoundingClientRect().top);
  await waitForFrames(20);
  const before = distance();
  for (const height of [300, 0]) {
    await resizeKeyboard(height);
    await expect.poll(distance).toBe(before);
  }

  show({ items: rows.slice(0, 89) });
  list.scrollTop = list.scrollHeight;
  await waitForFrames(20);
  await note('170').click();
  await resizeKeyboard(300);
  for (const text of ['170 a', '170 ab']) {
    show({ items: rows.slice(0, 89).map((row) => (row.text === '170' ? { text } : row)) });
    await waitForFrames(20);
    await expect.element(note('170')).toBeInViewport({ ratio: 1 });
  }
  (document.activeElement as HTMLElement).blur();
  await resizeKeyboard(0);
  show({ items: rows });
  await expect.element(note('189')).toBeInViewport();
  await expect.element(page.getByRole('status')).not.toBeInTheDocument();
});

test('with `newestLast`, shows the same rows after the phone was turned and turned back, and always the row being edited', async () => {
  const [width, height] = [innerWidth, innerHeight];
  const turnPhone = async (isUpright: boolean) => {
    await (isUpright ? page.viewport(400, 800) : page.viewport(800, 400));
    await waitForFrames(20);
  };
  await turnPhone(true);
  mount(
    <Screen first={{ items: rows.map(({ text }) => ({ text: `${text} ${'word '.repeat(50)}` })) }} kind={NoteList} />,
  );
  await expect.element(page.getByText('189')).toBeInViewport();
  getScrollView('189').scrollTop -= 2000;
  await waitForFrames(20);
  const getTopRow = () => document.elementFromPoint(50, 5)!.closest('[data-row]')!.textContent;
  const before = getTopRow();
  await turnPhone(false);
  await turnPhone(true);
  expect(getTopRow()).toBe(before);
  const isInView = (input: Element) => {
    const { top, bottom } = input.getBoundingClientRect();
    return top >= 0 && bottom <= innerHeight;
  };
  const edited = page.getByRole('textbox').elements().filter(isInView).at(-1) as HTMLElement;
  edited.focus();
  await turnPhone(false);
  expect(isInView(edited)).toBe(true);
  await page.viewport(width, height);
});

test('announces new rows only if they arrive below an existing row and the list is not covered', async () => {
  const heard = recordAnnouncements();
  const Chat = SList({
    row: Row,
    key: ({ text }: Row) => text,
    newestLast: true,
    getAnnouncement: ({ text }) => ['Eva', text],
  });
  let cover: (covered: boolean) => void;
  // biome-ignore lint/correctness/noComponentHookFactories: the component is mounted only once
  const Page = () => {
    const [covered, setCovered] = useState(false);
    cover = setCovered;
    return (
      <VisibleContext value={!covered}>
        <Screen first={{ items: [], pages: loadingPages }} kind={Chat} />
      </VisibleContext>
    );
  };
  mount(<Page />);
  const shows = async (items: readonly Row[], newest: string) => {
    show({ items });
    await expect.element(page.getByText(newest)).toBeInViewport();
  };
  await expect.element(page.getByRole('progressbar')).toBeVisible();
  await shows(rows.slice(20, 30), '129');
  await shows(rows.slice(10, 30), '129');
  await shows(rows.slice(10, 31), '130');
  flushSync(() => cover(true));
  show({ items: rows.slice(10, 32) });
  flushSync(() => cover(false));
  await expect.element(page.getByText('131')).toBeInViewport();
  await shows(rows.slice(15, 32), '131');
  const late = rows[32]!;
  await shows(
    rows.slice(15, 34).filter((row) => row !== late),
    '133',
  );
  await shows(rows.slice(15, 34), late.text);
  await shows(rows.slice(15, 60), '159'); // too many new rows at once to announce
  flushSync(() => show({ items: [] }));
  await shows(rows.slice(15, 60), '159'); // too many even if the list was empty
  await shows(rows.slice(15, 61), '160');
  await expect.poll(() => heard).toEqual(['Eva, 130', 'Eva, 133', 'Eva, 132', 'Eva, 160']);
});

test('announces the number of results once per search, after typing has stopped and results have loaded', async () => {
  const heard = recordAnnouncements();
  mount(<Screen first={{ items: rows }} />);
  await expect.element(page.getByText('100')).toBeVisible();
  const empty = { text: 'Nobody' };
  const typed = (data: ListData<Row>) => flushSync(() => show({ empty, ...data }));
  typed({ searchText: '1', items: rows });
  typed({ searchText: '11', items: rows.slice(10, 20) });
  typed({ searchText: '111', items: rows.slice(10, 20), isOutdated: true });
  typed({ searchText: '111', items: rows.slice(11, 12) });
  await expect.poll(() => heard).toEqual(['1 result']);
  typed({ searchText: '111', items: rows.slice(11, 13) }); // a new item that matches the search is not announced
  typed({ searchText: '1112', items: [], pages: loadingPages });
  typed({ searchText: '1112', items: [] });
  await expect.poll(() => heard).toEqual(['1 result', 'Nobody']);
  typed({ items: rows });
  typed({ searchText: '1112', items: [] });
  await expect.poll(() => heard).toEqual(['1 result', 'Nobody', 'Nobody']);
  typed({ searchText: '1', items: rows, pages: morePages });
  await expect.poll(() => heard.at(-1)).toBe('At least 90 results');
});

test('preloads older messages when the user scrolls up, but not when a new message arrives', async () => {
  const onMore = vi.fn(() => Effect.void);
  let write: (text: string) => void;
  // biome-ignore lint/correctness/noComponentHookFactories: the component is mounted only once
  const Chat = () => {
    const [items, setItems] = useState(rows);
    write = (text) => setItems((data) => [...data, { text }]);
    const kind = {
      keyOf: ({ text }: Row) => text,
      renderRow: ({ text }: Row) => <Text>{text}</Text>,
      newestLast: true,
    };
    return <PlainList {...kind} rows={items} pages={morePages} prefetchDistance={20} onLoadMore={onMore} />;
  };
  mount(<Chat />);
  for (const text of ['190', '191']) {
    await expect.element(page.getByText(`${Number(text) - 1}`)).toBeInViewport();
    write!(text + '\n'.repeat(9));
  }
  await expect.element(page.getByText('191')).toBeInViewport();
  await waitForFrames(5);
  expect(onMore).not.toHaveBeenCalled();
  await expect
    .poll(() => {
      getScrollView('191').scrollTop -= 20;
      return onMore;
    })
    .toHaveBeenCalled();
});

test('moves through the controls of one row with Tab, and between rows with the arrow keys, Home and End', async () => {
  const Answer = PropsAndSignal<Row, string>()({
    displayName: 'Answer',
    render: ({ props: { text }, send }) => (
      <>
        <TextInput aria-label={`Text ${text}`} defaultValue="ab" />
        <TouchableText text={`Send ${text}`} signal={() => send(text)} />
      </>
    ),
  });
  const Answers = SList({ row: Answer, key: ({ text }: Row) => text });
  const nothing = () => Effect.void;
  mount(
    <View style={{ flex: 1 }}>
      <TouchableText text="Before" signal={nothing} />
      <Answers items={rows} signal={nothing} />
      <TouchableText text="After" signal={nothing} />
    </View>,
  );
  await expect.element(page.getByText('Send 105')).toBeVisible();
  const steps: readonly (readonly [keys: string, focused: string])[] = [
    ['{Tab}', 'Before'],
    ['{Tab}', 'Text 100'],
    ['{ArrowDown}', 'Text 100'], // in an input, the arrow keys move the cursor
    ['{Tab}', 'Send 100'],
    ['{ArrowDown}', 'Text 101'],
    ['{Tab}', 'Send 101'],
    ['{Tab}', 'After'],
    ['{Shift>}{Tab}{/Shift}', 'Send 101'],
    ['{ArrowUp}', 'Text 100'],
    ['{Tab}', 'Send 100'],
    ['{End}', 'Text 189'],
    ['{Tab}', 'Send 189'],
    ['{Home}', 'Text 100'],
    ['{Shift>}{Tab}{/Shift}', 'Before'],
  ];
  for (const [keys, focused] of steps) {
    await userEvent.keyboard(keys);
    const control = page.getByRole('button', { name: focused }).or(page.getByRole('textbox', { name: focused }));
    await expect.element(control, { message: `${keys} ${focused}` }).toHaveFocus();
  }
});

test('focuses the next row when the focused row is removed, even if the list recycles rows', async () => {
  mount(<Screen first={{ items: rows }} kind={SList({ row: Row, key: ({ text }: Row) => text, recycleRows: true })} />);
  const row = (text: string) => page.getByRole('button', { name: text });
  await expect.element(row('104')).toBeVisible();
  expect(row('104').element().clientWidth, 'a row is as wide as its list').toBe(getScrollView('104').clientWidth);
  await userEvent.keyboard('{Tab}{ArrowDown}{ArrowDown}{ArrowDown}');
  await expect.element(row('103')).toHaveFocus();
  show({ items: rows.filter(({ text }) => text !== '103') });
  await expect.element(row('104')).toHaveFocus();
});

test('a press on a row, and its unfinished action, do not affect the row that takes its place', async () => {
  const pressed: string[] = [];
  const press = (text: string) =>
    Effect.andThen(
      Effect.sync(() => pressed.push(text)),
      Effect.never,
    );
  const BusyRow = PropsAndSignal<Row, string>()({
    displayName: 'BusyRow',
    render: ({ props: { text } }) => <Button title={text} onPress={() => press(text)} />,
  });
  const kind = SList({ row: BusyRow, key: ({ text }: Row) => text, recycleRows: true });
  mount(<Screen first={{ items: rows }} kind={kind} />);
  const button = (text: string) => page.getByRole('button', { name: text });
  await expect.element(button('103')).toBeVisible();
  const { x, y } = button('103').element().getBoundingClientRect();
  const sendMouse = (type: 'mousePressed' | 'mouseReleased') =>
    cdp().send('Input.dispatchMouseEvent', { type, x: x + 5, y: y + 5, button: 'left', clickCount: 1 });
  await sendMouse('mousePressed');
  show({ items: rows.map(({ text }) => ({ text: `new ${text}` })) });
  await expect.element(button('new 103')).toBeVisible();
  await sendMouse('mouseReleased');
  await button('new 105').click();
  show({ items: rows });
  await button('105').click();
  expect(pressed).toEqual(['new 105', '105']);
  show({ items: rows.map(({ text }) => ({ text: `new ${text}` })) });
  await expect.element(button('new 107')).toBeVisible();
  (button('new 107').element() as HTMLElement).focus();
  await userEvent.keyboard('{Enter}');
  show({ items: rows });
  await button('107').click();
  expect(pressed).toEqual(['new 105', '105', 'new 107', '107']);
});
