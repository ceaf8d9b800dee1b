import type { UserId } from '../shared/Ids';
import type { MessageSource } from './MessageSource';

export const userIdOf = (source: MessageSource): UserId | undefined =>
  source.__tpe === 'UserSource' ? source.userId : undefined;
