import { expect, test } from 'vitest';
import { compareIds, type Id, timestampMillis } from '../core/Id';
import { Effect } from '../effect';
import { getIdForTimestamp, getRandomId } from './IdSource';

test('creates unique ids with the given time, and random ids without a time', async () => {
  const times = [1_766_620_800_123, 1_766_620_800_123, 0];
  const ids = await Promise.all(times.map((time) => Effect.runPromise(getIdForTimestamp(time))));
  expect(ids.map((id) => timestampMillis(id as Id))).toEqual(times);
  expect(compareIds(ids[0] as Id, ids[1] as Id)).toBe(-1);
  expect(await Effect.runPromise(getRandomId)).toMatch(/^[0-9a-f]{8}-[0-9a-f]{4}-4[0-9a-f]{3}-[89ab][0-9a-f]{3}-/);
});
