import { Effect } from '../effect';

/** Accepts only web, mail and phone addresses. Other schemes could run scripts or start other apps. */
export const checkOpenableUrl = (url: string): Effect.Effect<string, Error> =>
  /^(https?|mailto|tel):/i.test(url)
    ? Effect.succeed(url)
    : Effect.fail(new Error('Only web, mail and phone links can be opened'));
