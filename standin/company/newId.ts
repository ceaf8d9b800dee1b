import { v1 } from 'uuid';
import type { Id } from '../../src/core/Id';

/** An id made now, later than all before it. */
export const newId = <Kind extends string>() => v1() as Id<Kind>;
