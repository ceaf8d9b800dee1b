import { change } from '../core/change';
import { Ref } from '../effect';
import type { LoggedUser } from '../services/LoggedUser';
import type { SessionContext } from './SessionContext';

/** Lets the services know something of the signed-in user; undefined takes it back. */
export const learn = ({ runtime }: Pick<SessionContext, 'runtime'>, news: Parameters<typeof change<LoggedUser>>[1]) =>
  Ref.update(runtime.loggedUser, (held) => change(held, news));
