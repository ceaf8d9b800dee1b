import { segment } from '../../core/HttpRequest';
import { JsonFailure } from '../../core/JsonFailure';
import { type UserAuxId, UserId, type WorkspaceId } from '../../messages/shared/Ids';
import { UserInfo } from '../../messages/user/UserInfo';
import { isGone, type Operations, operation } from './operation';

export type UserRoutingResult =
  | { readonly __tpe: 'UserCreatedSuccessfully'; readonly userId: UserId }
  | { readonly __tpe: 'UserModifiedSuccessfully' }
  /** The signed-in user lacks the permission. */
  | { readonly __tpe: 'Unauthorized' }
  | { readonly __tpe: 'UserNameConflict' };

const always = (__tpe: Exclude<UserRoutingResult['__tpe'], 'UserCreatedSuccessfully'>) => (): UserRoutingResult => ({
  __tpe,
});
const created = (body: unknown): UserRoutingResult | JsonFailure => {
  const userId = UserId.read(body);
  return userId instanceof JsonFailure ? userId : { __tpe: 'UserCreatedSuccessfully', userId };
};

/** URL path of a user, or of the signed-in user if there is no id. */
const user = (userId: UserId | undefined) => `user${userId ? `/${userId}` : ''}`;

export const UserRouting = {
  createUser: operation('POST', () => 'user', {
    body: UserInfo,
    once: true,
    statuses: { 200: created, 401: always('Unauthorized'), 409: always('UserNameConflict') },
  }),
  modifyUser: operation('PUT', () => 'user', {
    body: UserInfo,
    once: true,
    statuses: { 204: always('UserModifiedSuccessfully'), 401: always('Unauthorized') },
  }),
  setAux: operation('PUT', (userId: UserId | undefined, auxId: UserAuxId) => `${user(userId)}/aux/${auxId}`, {
    once: true,
  }),
  setWorkspace: operation(
    'PUT',
    (userId: UserId | undefined, workspaceId: WorkspaceId) => `${user(userId)}/ws/${workspaceId}/false`,
    { once: true },
  ),
  cancelInvite: operation('DELETE', (userId: UserId) => `user/${userId}/cancel-invite`, { isDone: isGone }),
  /** Sends the user an e-mail for resetting the password. */
  resetPassword: operation('GET', (email: string) => `auth/reset/${segment(email)}`, {
    any2xx: true,
    withoutToken: true,
  }),
};
export type UserRouting = Operations<typeof UserRouting>;
