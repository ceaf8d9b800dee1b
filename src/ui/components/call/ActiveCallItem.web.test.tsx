import { beforeEach, expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { mount } from '../../../../test/mount';
import { Effect } from '../../../effect';
import type { CallLegId } from '../../../messages/call/CallLegId';
import type { FullCallInfo } from '../../../messages/call/FullCallInfo';
import type { MobileRuntime } from '../../../services/MobileRuntime';
import { RuntimeContext } from '../../framework/component';
import { ActiveCallItem } from './ActiveCallItem';

const leg = { sessionId: 's1', tag: 'i' } as CallLegId;
const done: unknown[] = [];
beforeEach(() => {
  done.length = 0;
});
const record = (what: unknown) => Effect.sync(() => void done.push(what));

test.each([
  ['a call', { otherPartyName: 'Ann' }, ['Ann', 'Hold: Ann', 'Hang up: Ann'], 'Hold'],
  ['a call on hold', { otherPartyName: 'Ann', held: 0 }, ['Ann, on hold', 'Resume: Ann'], 'Resume'],
  ['a call without a name', {}, ['Anonymous', 'Hold: Anonymous'], 'Hold'],
])('%s has buttons to open it, to hold or resume it, and to hang up', async (_, info, [party, hold], control) => {
  mount(
    <RuntimeContext value={{ navigator: { push: record } } as unknown as MobileRuntime}>
      <ActiveCallItem info={{ ringing: 0, ...info } as FullCallInfo} leg={leg} since={Date.now()} signal={record} />
    </RuntimeContext>,
  );
  await page.getByRole('button', { name: party!, exact: true }).click();
  await page.getByRole('button', { name: hold!, exact: true }).click();
  await page.getByRole('button', { name: 'Hang up' }).click();
  expect(done).toEqual([{ __tpe: 'Call', leg }, [control, leg], ['HangUp', leg]]);
});
