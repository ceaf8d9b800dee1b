import { Logger } from '../../core/Logger';
import { Effect } from '../../effect';
import * as Opening from '../../platform/Opening';

/** Opens a URL in the browser, or in the mail or phone app. If that fails, the error is only logged. */
export const openUrl = (url: string): Effect.Effect<void> =>
  Effect.catch(Opening.openUrl(url), (failure) => Effect.sync(() => Logger.error('Failed to open the URL ', failure)));
