import { Logger } from '../../core/Logger';
import { Effect } from '../../effect';
import * as Opening from '../../platform/Opening';

/** Opens an address in the system. When that refuses, it is logged and nothing else happens. */
export const openUrl = (url: string): Effect.Effect<void> =>
  Effect.catch(Opening.openUrl(url), (failure) => Effect.sync(() => Logger.error('Failed to open the URL ', failure)));
