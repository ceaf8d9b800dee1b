import type { CallLegContext } from './CallLegContext';
import type { SessionDirection } from './SessionDirection';

export const isOriginating = (direction: SessionDirection): boolean => direction.__tpe === 'Originating';

export const otherSide = (direction: SessionDirection): CallLegContext =>
  direction.__tpe === 'Originating' ? direction.to : direction.from;
