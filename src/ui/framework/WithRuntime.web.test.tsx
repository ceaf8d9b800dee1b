import { memo } from 'react';
import { Text, TextInput, View } from 'react-native';
import { afterEach, expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { mount } from '../../../test/mount';
import type { MobileRuntime } from '../../services/MobileRuntime';
import { Labels, setLocale } from '../labels/Labels';
import { List } from '../native/List';
import { Pure } from './kinds';
import { WithRuntime } from './WithRuntime';

afterEach(() => setLocale('en_US'));

const Title = Pure<object>()({
  displayName: 'Title',
  render: () => (
    <View style={{ height: 300 }}>
      <Text>{Labels.navigation.team}</Text>
      <TextInput aria-label="Note" />
      <List rows={[1]} keyOf={String} draw={() => <Text>{Labels.navigation.tasks}</Text>} />
    </View>
  ),
});
const Screens = memo(() => <Title />);

test('another language shows at once, and what was typed stays', async () => {
  mount(
    <WithRuntime runtime={{} as MobileRuntime}>
      <Screens />
    </WithRuntime>,
  );
  const note = page.getByLabelText('Note');
  await note.fill('Call back');
  await expect.element(page.getByText('Tasks')).toBeVisible();
  setLocale('cs_CZ');
  await expect.element(page.getByText('Tým')).toBeVisible();
  await expect.element(page.getByText('Úkoly')).toBeVisible();
  await expect.element(note).toHaveValue('Call back');
});
