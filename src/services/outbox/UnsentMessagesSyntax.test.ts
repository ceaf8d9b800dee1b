import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { Id } from '../../core/Id';
import type { RequestFailure } from '../../core/RequestFailure';
import type { ClientMessageContent } from '../../messages/shared/ClientMessageContent';
import type { FileId } from '../../messages/shared/Ids';
import { noUnsentMessages, type OutgoingMessage, type UnsentMessages } from './UnsentMessages';
import * as Syntax from './UnsentMessagesSyntax';

/** An id whose timestamp grows with `second`. As strings, these ids sort in reverse order. */
const idAt = (second: number) =>
  `${String(99 - second).padStart(8, '0')}-${String(second).padStart(4, '0')}-1000-8000-000000000000` as Id;
const textOf = (content: string): ClientMessageContent => ({ __tpe: 'ClientTextContent', content, isPrivate: false });
const refusal: RequestFailure = { reason: 'Forbidden', message: '' };

vi.mock('../../platform/Platform', () => ({ isBrowser: false }));
beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

type Step = (written: UnsentMessages) => UnsentMessages;
/** Types a message and sends it. */
const sends =
  (second: number, text: string): Step =>
  (written) =>
    Syntax.queueText(Syntax.updateDraft(written, text), text, (rest) => ({ id: idAt(second), content: textOf(rest) }));
const types =
  (...texts: readonly string[]): Step =>
  (written) =>
    texts.reduce(Syntax.updateDraft, written);
const takesBack =
  (...seconds: readonly number[]): Step =>
  (written) =>
    seconds.reduce((all, second) => Syntax.withdrawMessage(all, idAt(second)), written);
const isAccepted =
  (second: number): Step =>
  (written) =>
    Syntax.markAccepted(written, idAt(second));
const sees =
  (second: number): Step =>
  (written) =>
    Syntax.removeMessages(written, idAt(second));
const after = (...steps: readonly Step[]) =>
  steps.reduce<UnsentMessages>((written, step) => step(written), noUnsentMessages);

/** Formats the visible pending messages and the draft, such as "1 One, 2 Two | draft". */
const shown = ({ pending, draft }: UnsentMessages) =>
  `${pending
    .filter(({ hiddenBy }) => !hiddenBy)
    .map((copy) => `${Number(copy.id.slice(9, 13))} ${Syntax.textOf(copy)}`)
    .join(', ')} | ${draft}`;

test.each<[string, readonly Step[], string]>([
  ['leaves the draft', [sends(1, 'One'), types('Tw')], '1 One | Tw'],
  ['stays pending until it is seen among the messages', [sends(1, 'One'), sends(2, 'Two'), sees(1)], '2 Two | '],
  ['returns above what was typed since', [sends(1, 'One'), types('new'), takesBack(1)], ' | One\nnew'],
  ['returns below older texts', [sends(1, 'One'), sends(2, 'Two'), takesBack(1, 2)], ' | One\nTwo'],
  ['returns above newer texts', [sends(1, 'One'), sends(2, 'Two'), takesBack(2, 1)], ' | One\nTwo'],
  [
    'returns between an older text and what was typed since',
    [sends(1, 'One'), sends(2, 'Two'), takesBack(1), types('One\nnew'), takesBack(2)],
    ' | One\nTwo\nnew',
  ],
  [
    'can be edited at once if it returns below an older text',
    [sends(1, 'One'), sends(2, 'Two'), takesBack(1), types('One'), takesBack(2), types('One\nTw')],
    ' | One\nTw',
  ],
  [
    'returns between an older text and letters that a phone reports late',
    [sends(1, 'One'), sends(2, 'Two'), types('new'), takesBack(1), types('new o'), takesBack(2)],
    ' | One\nTwo\nnew o',
  ],
  ['keeps its id if it returns and is sent again', [sends(1, 'One'), takesBack(1), sends(3, 'One')], '1 One | '],
  [
    'keeps its id if it is sent again together with other texts',
    [sends(1, 'One'), sends(2, 'Two'), takesBack(1, 2), sends(3, 'One\nTwo\nThree\nFour')],
    '1 One, 2 Two, 3 Three\nFour | ',
  ],
  ['does not return once the server has accepted it', [sends(1, 'One'), isAccepted(1), takesBack(1)], '1 One | '],
  [
    'gets a new id if it is edited before it is sent again',
    [sends(1, 'One'), takesBack(1), sends(3, 'One!')],
    '3 One! | ',
  ],
  [
    'gets a new id if it is deleted and typed again',
    [sends(1, 'One'), takesBack(1), types(''), sends(3, 'One')],
    '3 One | ',
  ],
  [
    'is removed from the draft if it has arrived after all',
    [sends(1, 'One'), types('new'), takesBack(1), sees(1)],
    ' | new',
  ],
  [
    'stays in the draft if it was edited, even if it has arrived',
    [sends(1, 'One'), takesBack(1), types('One!'), sees(1)],
    ' | One!',
  ],
  ['can be deleted from the draft', [sends(1, 'One'), types('new'), takesBack(1), types('new', 'newe')], ' | newe'],
  [
    'is not lost if a phone reports letters late',
    [sends(1, 'One'), types('new'), takesBack(1), types('new o', 'new on'), takesBack(1), types('One\nnew one')],
    ' | One\nnew one',
  ],
  [
    'is not lost if it begins with the letters that are reported late',
    [sends(1, 'Thanks'), types('Th'), takesBack(1), types('Tha')],
    ' | Thanks\nTha',
  ],
  ['is not lost if the first letter is reported late', [sends(1, 'One'), takesBack(1), types('n')], ' | One\nn'],
  [
    'is not lost if a letter below another text is reported late',
    [sends(1, 'One'), sends(2, 'Two'), takesBack(1, 2), types('One\nn')],
    ' | One\nTwo\nn',
  ],
  ['can be edited at its beginning', [sends(1, 'One'), takesBack(1), types('NOne', 'No One')], ' | No One'],
])('a sent text %s', (_, steps, expected) => {
  expect(shown(after(...steps))).toBe(expected);
});

test('lets the user replace or shorten a withdrawn text once it has appeared in the input', () => {
  const back = after(sends(1, 'On its way, I call you'), takesBack(1));
  vi.advanceTimersByTime(1000);
  expect(Syntax.updateDraft(back, 'n').draft).toBe('n');
  expect(Syntax.updateDraft(back, 'On its').draft).toBe('On its');
});

test('keeps what was typed while a text was being sent', () => {
  const sentAs = (draft: string) =>
    Syntax.queueText(types(draft)(noUnsentMessages), 'Hi', (text) => ({ id: idAt(1), content: textOf(text) })).draft;
  expect(['Hi', 'Bye'].map(sentAs)).toEqual(['', 'Bye']);
});

test('returns a refused text to the draft, and keeps a refused file or note for another attempt', () => {
  const file = { fileName: 'cat.png', mimeType: 'image/png', size: 1, fileId: 'f' as FileId };
  const contents: readonly OutgoingMessage['content'][] = [
    textOf('One'),
    { __tpe: 'ClientFileContent', ...file },
    { __tpe: 'TextNote', textContent: { content: 'Two', isPrivate: false }, hashTags: new Set() },
  ];
  const sent = contents.reduce<UnsentMessages>(
    (written, content, at) => Syntax.queueMessages(written, { id: idAt(at), content }),
    noUnsentMessages,
  );
  const refused = sent.pending.reduce((written, { id }) => Syntax.applyRefusal(written, id, refusal), sent);
  expect(refused).toMatchObject({ draft: 'One', takenBack: [{ refusal }], pending: [{ refusal }, { refusal }] });
  expect(Syntax.sendAgain(refused, idAt(1)).pending).toEqual([sent.pending[1], refused.pending[1]]);
  expect(shown(takesBack(1, 2)(refused))).toBe(' | One\nTwo');
});

test('matches each loaded message with only one equal pending message, and never with a newer one', () => {
  const written = after(sends(10, '1'), sends(11, '1'), sends(30, '1'), sends(12, '2'), sends(13, '3'), takesBack(13));
  const said = (second: number, text: string) => ({ id: idAt(second), content: textOf(text) });
  const recognised = Syntax.matchLoadedMessages(written, written, [said(21, '3'), said(20, '1')]);
  expect(shown(recognised)).toBe('11 1, 30 1, 12 2 | ');
});

test.each([
  ['ignores blanks and the kind of line breaks', 'Dear Eva, \r\n\r\nyour order  is here.', true],
  ['distinguishes lines', 'Dear Eva, your order is here.', false],
  ['distinguishes words', 'Dear Eva,\n\nyour order is he re.', false],
])('when it compares texts, %s', (_, other, isSame) => {
  expect(Syntax.isSameText('Dear Eva,\n\nyour order is here. ', other)).toBe(isSame);
});

test('hides a message that seems to have arrived, but keeps resending it until the server responds', () => {
  const written = after(sends(1, 'ok'), sends(2, 'Two'));
  const recognised = Syntax.matchLoadedMessages(written, written, [{ id: idAt(3), content: textOf('ok') }]);
  expect([shown(recognised), Syntax.nextToSend(recognised)]).toMatchObject(['2 Two | ', { id: idAt(1) }]);
  expect(Syntax.applyRefusal(recognised, idAt(1), refusal)).toMatchObject({ pending: [{ id: idAt(2) }], draft: '' });
});

test('matches two equal messages with two pending ones, even if they are loaded separately', () => {
  const written = after(sends(1, 'ok'), sends(2, 'ok'));
  const recognised = [3, 4].reduce(
    (all, second) => Syntax.matchLoadedMessages(all, all, [{ id: idAt(second), content: textOf('ok') }]),
    written,
  );
  expect(shown(recognised)).toBe(' | ');
});

test('keeps a withdrawn text in the draft if only an equal message has arrived', () => {
  const news = [{ id: idAt(3), content: textOf('ok') }];
  const written = after(sends(1, 'ok'), sends(2, 'ok'));
  const back = Syntax.withdrawMessage(Syntax.matchLoadedMessages(written, written, news), idAt(2));
  expect(shown(Syntax.matchLoadedMessages(back, back, news))).toBe(' | ok');
});

test('clears the refusal of a file that has arrived after all', () => {
  const file = { fileName: 'cat.png', mimeType: 'image/png', size: 1, fileId: 'f' as FileId };
  const copy = { id: idAt(1), content: { __tpe: 'ClientFileContent', ...file } as const };
  const refused = Syntax.applyRefusal(Syntax.queueMessages<UnsentMessages>(noUnsentMessages, copy), copy.id, refusal);
  const recognised = Syntax.matchLoadedMessages(refused, refused, [{ ...copy, id: idAt(2) }]);
  expect(Syntax.nextToSend(recognised)).toMatchObject({ id: copy.id });
});

test('removes messages that the server had accepted before the page was requested', () => {
  const asked = Syntax.markAccepted(after(sends(1, 'One'), sends(2, 'Two')), idAt(1));
  expect(shown(Syntax.matchLoadedMessages(Syntax.markAccepted(asked, idAt(2)), asked, []))).toBe('2 Two | ');
});

test('stores only the draft and the messages that the server has not accepted', () => {
  const written = after(sends(1, 'One'), sends(2, 'Two'), sends(3, 'Three'), takesBack(3));
  expect(Syntax.selectUnsentMessages(Syntax.markAccepted(written, idAt(1)))).toMatchObject({
    pending: [{ id: idAt(2) }],
    draft: 'Three',
  });
  expect(Syntax.selectUnsentMessages(Syntax.markAccepted(after(sends(1, 'One')), idAt(1)))).toBeUndefined();
});
