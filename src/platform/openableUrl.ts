import { Effect } from '../effect';

/** Other kinds of address could start scripts or other apps. */
export const openableUrl = (url: string): Effect.Effect<string, Error> =>
  /^(https?|mailto|tel):/i.test(url)
    ? Effect.succeed(url)
    : Effect.fail(new Error('Only web, mail and phone addresses are opened'));
