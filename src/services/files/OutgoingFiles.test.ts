import * as TestClock from 'effect/testing/TestClock';
import { expect, test, vi } from 'vitest';
import { silenceConsole } from '../../../test/silenceConsole';
import type { Id } from '../../core/Id';
import { Clock, Effect } from '../../effect';
import * as FileTransfer from '../../platform/FileTransfer';
import { ExchangeFailure } from '../../platform/HttpExchange';
import type { HttpRouting } from '../api/Routing';
import { makeOutgoingFiles } from './OutgoingFiles';

silenceConsole();
vi.mock('../../platform/FileTransfer');
vi.hoisted(() => vi.spyOn(Math, 'random').mockReturnValue(0)); // makes each pause as long as possible

const server = { hostName: 'host', port: 443, secure: true };
const http = { token: () => Effect.succeed({ server, text: 'T' }) };
const picture = {
  fileName: 'cat.png',
  type: 'image/png',
  uri: '/cat',
  fileSize: 9,
  id: 'cat' as Id,
  path: '',
  about: '',
};

test.each([
  ['breaks off, with ever longer pauses, and shows it as stuck', 5, [0, 5, 15, 35, 75], { isStuck: true }],
  ['finds no connection, with pauses of up to 30 seconds', 0, [0, 5, 15, 35, 65], {}],
])('retries an upload that %s', async (_, sentBytes, tries, shown) => {
  const triedAt: number[] = [];
  vi.mocked(FileTransfer.upload).mockImplementation(({ onProgress }) =>
    Effect.flatMap(Clock.currentTimeMillis, (now) => {
      triedAt.push(now / 1000);
      if (sentBytes > 0) onProgress?.(sentBytes, 9);
      return Effect.fail(new ExchangeFailure('network', 'lost'));
    }),
  );
  await Effect.gen(function* () {
    const files = makeOutgoingFiles(http, {} as HttpRouting);
    yield* files.send(picture);
    yield* TestClock.adjust('100 seconds');
    expect(triedAt.slice(0, 5)).toEqual(tries);
    expect(files.now()).toEqual([{ ...picture, progress: { __tpe: 'Uploading', percent: 0, ...shown } }]);
  }).pipe(Effect.provide(TestClock.layer()), Effect.runPromise);
});
