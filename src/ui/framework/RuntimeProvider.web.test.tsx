import { memo } from 'react';
import { Text, TextInput, View } from 'react-native';
import { afterEach, expect, test } from 'vitest';
import { cdp, page } from 'vitest/browser';
import { mount } from '../../../test/mount';
import type { MobileRuntime } from '../../services/MobileRuntime';
import { Labels, setLocale } from '../labels/Labels';
import { List } from '../native/list/List';
import { Pure } from './kinds';
import { RuntimeProvider } from './RuntimeProvider';

afterEach(() => setLocale('en_US'));

const Title = Pure<object>()({
  displayName: 'Title',
  render: () => (
    <View style={{ height: 300 }}>
      <Text>{Labels.navigation.team}</Text>
      <TextInput aria-label="Note" />
      <Text>{Labels.dateTimeFormat.formatTime(0)}</Text>
      <List
        rows={[1]}
        keyOf={String}
        renderRow={() => <Text>{`${Labels.navigation.tasks}, ${Labels.dateTimeFormat.formatTime(0)}`}</Text>}
      />
    </View>
  ),
});
const Screens = memo(() => <Title />);

const setZone = (timezoneId: string) => cdp().send('Emulation.setTimezoneOverride', { timezoneId });

test('applies a new language or time zone at once and keeps typed text', async () => {
  await setZone('Europe/Prague');
  setLocale('en_US');
  mount(
    <RuntimeProvider runtime={{} as MobileRuntime}>
      <Screens />
    </RuntimeProvider>,
  );
  const note = page.getByLabelText('Note');
  await note.fill('Call back');
  await expect.element(page.getByText('Tasks, 01:00')).toBeVisible();
  setLocale('cs_CZ');
  await expect.element(page.getByText('Tým')).toBeVisible();
  await expect.element(page.getByText('Úkoly, 01:00')).toBeVisible();
  await setZone('Asia/Tokyo');
  setLocale('cs_CZ');
  await expect.element(page.getByText('09:00', { exact: true })).toBeVisible();
  await expect.element(page.getByText('Úkoly, 09:00')).toBeVisible();
  await expect.element(note).toHaveValue('Call back');
  await setZone('');
});
