import { startOfDay } from '../../core/DateTimeUtil';
import { timestampMillis } from '../../core/Id';
import { Labels } from '../labels/Labels';
import type { Message } from './Message';

/**
 * Gives the messages of a chat, the oldest first, their times, and marks the days between them. The day of the first is
 * marked too, unless it stands there already.
 */
export const withTimes = <M extends Pick<Message, 'id'>>(messages: readonly M[], firstDayKnown = false) => {
  const days = messages.map(({ id }) => {
    const at = timestampMillis(id);
    return { at, day: startOfDay(at) };
  });
  return messages.map((message, index) => {
    const { at, day } = days[index]!;
    const next = days[index + 1];
    return {
      ...message,
      time: Labels.dateTimeFormat.formatTime(at),
      ...(index === 0 && !firstDayKnown && { dayAbove: at }),
      ...(next && next.day !== day && { dayMarker: next.at }),
    };
  });
};
