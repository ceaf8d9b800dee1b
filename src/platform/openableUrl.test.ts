import { expect, test } from 'vitest';
import { Effect, Exit } from '../effect';
import { checkOpenableUrl } from './openableUrl';

test.each([
  ['https://example.com/a?b=c', true],
  ['MAILTO:ann@example.com', true],
  ['tel:+420123456789', true],
  ['javascript:alert(1)//https://example.com', false],
  ['file:///etc/hosts', false],
  ['intent://scan/#Intent;scheme=https;end', false],
  ['www.example.com', false],
])('allows opening %s: %s', (url, opened) => {
  expect(Exit.isSuccess(Effect.runSyncExit(checkOpenableUrl(url)))).toBe(opened);
});
