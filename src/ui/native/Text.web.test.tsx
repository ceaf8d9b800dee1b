import { Text as HostText } from 'react-native';
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { mount } from '../../../test/mount';
import { Effect } from '../../effect';
import { Text } from './Text';
import { TouchableOpacity } from './TouchableOpacity';

test('opens a link in a text by click and by Enter, without pressing the row around it', async () => {
  let followed = 0;
  let opened = 0;
  mount(
    <TouchableOpacity onPress={() => Effect.sync(() => opened++)}>
      <HostText>
        See <Text onPress={() => Effect.sync(() => followed++)}>the page</Text>
      </HostText>
    </TouchableOpacity>,
  );
  await page.getByRole('link', { name: 'the page' }).click();
  expect(followed).toBe(1);
  expect(opened).toBe(0);
  await userEvent.keyboard('{Enter}');
  expect(followed).toBe(2);
  expect(opened).toBe(0);
});
