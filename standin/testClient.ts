import { WebSocket } from 'ws';
import type { Send } from '../src/core/HttpRequestFactory';
import { url } from '../src/core/HttpServer';
import { makeHttpService } from '../src/core/HttpService';
import { fromCode } from '../src/core/HttpStatusCode';
import { JsonFailure } from '../src/core/JsonFailure';
import { Effect, Redacted } from '../src/effect';
import { makeHttpRouting } from '../src/services/api/Routing';
import { readerFor, type ServerMessage } from '../src/services/ServerMessage';
import type { StandinServer } from './client';

const send: Send = (server, { method, path, headers, body }) =>
  Effect.tryPromise({
    try: async () => {
      const text = body === undefined ? {} : { body: JSON.stringify(body) };
      const answer = await fetch(url(server, path), { method, headers: headers.map(([...pair]) => pair), ...text });
      const content = await answer.text();
      const isJson = answer.headers.get('content-type')?.startsWith('application/json');
      return { status: fromCode(answer.status), body: Effect.succeed(isJson ? JSON.parse(content) : content) };
    },
    catch: (error) => ({ message: String(error) }),
  });

type Message = ServerMessage['message'];
type Named<Name> = Extract<Message, { readonly __tpe: Name }>;

/**
 * Signs in with the app's own HTTP client, opens a push connection and waits for the initial state, for tests in Node.
 */
export const signIn = async (server: StandinServer, firstName = 'ann') => {
  const http = makeHttpService([server], send);
  const password = Redacted.make('welcome');
  const userName = `${firstName}@example.com`;
  const ids = await Effect.runPromise(http.login(userName, password));
  await Effect.runPromise(http.rememberCredentials({ userName, password, ...ids }));
  const { text: token } = await Effect.runPromise(http.token({ verify: false }));

  const receivedMessages: Message[] = [];
  const unreadable: string[] = [];
  const socket = new WebSocket(`${server.url.replace('http', 'ws')}/user/ws?a=${token}`, 'quelvan.main');
  await new Promise<void>((resolve) => {
    socket.on('message', (frame) => {
      const { __tpe, data } = JSON.parse(String(frame));
      const read = readerFor(__tpe, data);
      if (read instanceof JsonFailure) unreadable.push(read.message);
      else receivedMessages.push(read.message);
      if (data.__tpe === 'AllSent') resolve();
    });
  });

  return {
    ...ids,
    token,
    routing: makeHttpRouting(http),
    cxId: (receivedMessages[0] as Extract<Message, { readonly cxId: unknown }>).cxId,
    isOpen: () => socket.readyState === WebSocket.OPEN,
    receivedMessages,
    unreadable,
    /** Returns the push messages of one type received so far. */
    messagesOfType: <Name extends Extract<Message, { readonly __tpe: unknown }>['__tpe']>(name: Name) =>
      receivedMessages.filter((message): message is Named<Name> => '__tpe' in message && message.__tpe === name),
    download: async (path: string) => {
      const answer = await fetch(server.url + path, { headers: { Authorization: `srp6a token=${token}` } });
      return { status: answer.status, size: (await answer.arrayBuffer()).byteLength };
    },
  };
};
export type TestClient = Awaited<ReturnType<typeof signIn>>;
