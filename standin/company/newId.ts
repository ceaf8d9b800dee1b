import { v1 } from 'uuid';
import type { Id } from '../../src/core/Id';

/** Creates an id from the current time, which sorts after all earlier ids. */
export const newId = <Kind extends string>() => v1() as Id<Kind>;
