import { encodeSegment } from '../../core/HttpRequest';
import { JsonFailure } from '../../core/JsonFailure';
import { type UserAuxId, UserId, type WorkspaceId } from '../../messages/shared/Ids';
import { UserInfo } from '../../messages/user/UserInfo';
import { defineOperation, isNotFound, type Operations } from './operation';

export type UserRoutingResult =
  | { readonly __tpe: 'UserCreatedSuccessfully'; readonly userId: UserId }
  | { readonly __tpe: 'UserModifiedSuccessfully' }
  /** The signed-in user lacks the necessary permission. */
  | { readonly __tpe: 'Unauthorized' }
  | { readonly __tpe: 'UserNameConflict' };

const makeDecoder =
  (__tpe: Exclude<UserRoutingResult['__tpe'], 'UserCreatedSuccessfully'>) => (): UserRoutingResult => ({
    __tpe,
  });
const decodeCreatedUser = (body: unknown): UserRoutingResult | JsonFailure => {
  const userId = UserId.read(body);
  return userId instanceof JsonFailure ? userId : { __tpe: 'UserCreatedSuccessfully', userId };
};

/** URL path of a user, or of the signed-in user if there is no id. */
const userPath = (userId: UserId | undefined) => `user${userId ? `/${userId}` : ''}`;

export const UserRouting = {
  createUser: defineOperation('POST', () => 'user', {
    body: UserInfo,
    once: true,
    decodersByStatus: {
      200: decodeCreatedUser,
      401: makeDecoder('Unauthorized'),
      409: makeDecoder('UserNameConflict'),
    },
  }),
  modifyUser: defineOperation('PUT', () => 'user', {
    body: UserInfo,
    once: true,
    decodersByStatus: { 204: makeDecoder('UserModifiedSuccessfully'), 401: makeDecoder('Unauthorized') },
  }),
  setAux: defineOperation('PUT', (userId: UserId | undefined, auxId: UserAuxId) => `${userPath(userId)}/aux/${auxId}`, {
    once: true,
    any2xx: true,
  }),
  setWorkspace: defineOperation(
    'PUT',
    (userId: UserId | undefined, workspaceId: WorkspaceId) => `${userPath(userId)}/ws/${workspaceId}/false`,
    { once: true, any2xx: true },
  ),
  cancelInvite: defineOperation('DELETE', (userId: UserId) => `user/${userId}/cancel-invite`, {
    hasSucceeded: isNotFound,
  }),
  /** Sends the user an e-mail for resetting the password. */
  resetPassword: defineOperation('GET', (email: string) => `auth/reset/${encodeSegment(email)}`, {
    any2xx: true,
    withoutToken: true,
  }),
};
export type UserRouting = Operations<typeof UserRouting>;
