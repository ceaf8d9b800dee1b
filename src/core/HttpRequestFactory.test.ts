import { expect, test, vi } from 'vitest';
import { Effect } from '../effect';
import { exchange } from '../platform/HttpExchange';
import { encodeSegment, get } from './HttpRequest';
import { send } from './HttpRequestFactory';

vi.mock('../platform/HttpExchange');
const answerWith = (status: number, text: string) =>
  vi.mocked(exchange).mockReturnValue(Effect.succeed({ status, text }));

test.each([
  ['task/new one', 'task/new%20one'],
  ['/contact/Žák?include=Merged', 'contact/%C5%BD%C3%A1k?include=Merged'],
  [`/auth/reset/${encodeSegment('a/b%20?@x')}`, 'auth/reset/a%2Fb%2520%3F%40x'],
  ['', ''],
])('sends the path %j as %j', async (path, sent) => {
  answerWith(200, '');
  await Effect.runPromise(send({ hostName: '[::1]', port: 443, secure: true }, get(path)));
  expect(exchange).toHaveBeenLastCalledWith(expect.objectContaining({ url: `https://[::1]:443/${sent}` }));
});

test.each([
  [200, '{"a":1}', 200, { a: 1 }],
  [204, '', 204, ''],
  [418, '<html>', 500, '<html>'],
])('reads the response %i %j as status %i with the body %j', async (status, text, code, body) => {
  answerWith(status, text);
  const answer = await Effect.runPromise(send({ hostName: 'a', port: 80, secure: false }, get('/')));
  expect(answer.status.code).toBe(code);
  expect(await Effect.runPromise(answer.body)).toEqual(body);
});
