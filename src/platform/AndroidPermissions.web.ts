import type { Permission, Rationale } from 'react-native';
import { Effect } from '../effect';

export const request = (
  _permission: Permission,
  _rationale: Pick<Rationale, 'title' | 'message'>,
): Effect.Effect<boolean, Error> => Effect.succeed(true);
