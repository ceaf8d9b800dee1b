import { TitleNavBar } from '../../ui/components/TitleNavBar';
import { screen } from '../../ui/framework/kinds';
import type { ScreenRows } from '../../ui/framework/ScreenRow';
import { Labels } from '../../ui/labels/Labels';
import { onSettingsEvent, SettingsScreen, settingsScreenProps } from './SettingsScreen';

export const settingsRows = {
  Settings: {
    screen: screen(SettingsScreen, settingsScreenProps, onSettingsEvent),
    header: () => <TitleNavBar leading="menu" title={Labels.navigation.settings} />,
    opens: 'Once',
  },
} satisfies ScreenRows;
