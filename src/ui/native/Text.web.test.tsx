import { Text as HostText } from 'react-native';
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { mount } from '../../../test/mount';
import { Effect } from '../../effect';
import { Text } from './Text';

test('a link within a text follows a click, and the Enter key once it has the focus', async () => {
  let followed = 0;
  mount(
    <HostText>
      See <Text onPress={() => Effect.sync(() => followed++)}>the page</Text>
    </HostText>,
  );
  await page.getByRole('link', { name: 'the page' }).click();
  expect(followed).toBe(1);
  await userEvent.keyboard('{Enter}');
  expect(followed).toBe(2);
});
