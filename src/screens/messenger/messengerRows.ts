import type { ScreenRows } from '../../ui/framework/ScreenRow';
import { messengerChatScreen } from './MessengerChatScreen';

export const messengerRows = { MessengerChat: messengerChatScreen } satisfies ScreenRows;
