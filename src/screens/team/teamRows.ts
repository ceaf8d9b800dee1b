import type { ScreenRows } from '../../ui/framework/ScreenRow';
import { teamScreen } from './TeamScreen';

export const teamRows = { Team: teamScreen } satisfies ScreenRows;
