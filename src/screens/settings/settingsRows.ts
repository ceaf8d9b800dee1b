import type { ScreenRows } from '../../ui/framework/ScreenRow';
import { settingsScreen } from './SettingsScreen';

export const settingsRows = { Settings: settingsScreen } satisfies ScreenRows;
