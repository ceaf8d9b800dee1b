import { Effect } from '../effect';
import { Logger } from './Logger';
import { isRefusal, type RequestFailure } from './RequestFailure';

const pause = '5 seconds';

/** Asks again and again while the service is silent or fails. Only a refusal is an answer too. Each failure is logged. */
export const untilAnswered = (request: Effect.Effect<unknown, RequestFailure>, failed: string): Effect.Effect<void> =>
  Effect.catch(Effect.asVoid(request), (failure) => {
    Logger.warn(failed, failure.message);
    return isRefusal(failure) ? Effect.void : Effect.andThen(Effect.sleep(pause), untilAnswered(request, failed));
  });
