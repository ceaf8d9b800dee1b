import { v1 } from 'uuid';
import type { Id } from '../../src/core/Id';

/** An id made now, or at another moment for what already has a past. */
export const newId = <Kind extends string>(madeAt?: number) =>
  v1(madeAt === undefined ? undefined : { msecs: madeAt }) as Id<Kind>;
