import { beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { mount } from '../../../test/mount';
import { Effect } from '../../effect';
import type { CallLegId } from '../../messages/call/CallLegId';
import type { FullCallInfo } from '../../messages/call/FullCallInfo';
import type { MobileRuntime } from '../../services/MobileRuntime';
import { RuntimeContext } from '../framework/component';
import { ActiveCallItem } from './ActiveCallItem';

const done = vi.hoisted(() => [] as unknown[]);
vi.mock('../../platform/ActivityManagerModule', async () => {
  const { Effect } = await import('../../effect');
  const operation =
    (name: string) =>
    (...leg: readonly string[]) =>
      Effect.sync(() => void done.push([name, ...leg]));
  return { holdCall: operation('hold'), resumeCall: operation('resume') };
});
beforeEach(() => {
  done.length = 0;
});

const leg = { sessionId: 's1', tag: 'i' } as CallLegId;
const note = (what: unknown) => Effect.sync(() => void done.push(what));

test.each([
  ['a call', { otherPartyName: 'Ann' }, ['Ann', 'Hold: Ann', 'Hang up: Ann'], ['hold', 's1', 'i']],
  ['a held call', { otherPartyName: 'Ann', held: 0 }, ['Ann, on hold', 'Resume: Ann'], ['resume', 's1', 'i']],
  ['a call without a name', {}, ['Anonymous', 'Hold: Anonymous'], ['hold', 's1', 'i']],
])('%s can be opened, held or resumed, and ended', async (_, info, [party, hold], operation) => {
  mount(
    <RuntimeContext value={{ navigator: { push: note } } as unknown as MobileRuntime}>
      <ActiveCallItem info={{ ringing: 0, ...info } as FullCallInfo} leg={leg} since={Date.now()} signal={note} />
    </RuntimeContext>,
  );
  await page.getByRole('button', { name: party!, exact: true }).click();
  await page.getByRole('button', { name: hold!, exact: true }).click();
  await page.getByRole('button', { name: 'Hang up' }).click();
  expect(done).toEqual([{ __tpe: 'Call', leg }, operation, leg]);
});
