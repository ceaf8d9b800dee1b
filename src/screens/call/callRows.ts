import type { ScreenRows } from '../../ui/framework/ScreenRow';
import { callScreen } from './CallScreen';
import { callTransferScreen } from './CallTransferScreen';

export const callRows = { Call: callScreen, CallTransfer: callTransferScreen } satisfies ScreenRows;
