import { screen } from '../../ui/framework/kinds';
import type { ScreenRows } from '../../ui/framework/ScreenRow';
import { SettingsHeader } from './SettingsHeader';
import { onSettingsChanged, SettingsScreen, settingsScreenProps } from './SettingsScreen';

export const settingsRows = {
  Settings: {
    screen: screen(SettingsScreen, settingsScreenProps, onSettingsChanged),
    header: () => <SettingsHeader />,
    opens: 'Once',
  },
} satisfies ScreenRows;
