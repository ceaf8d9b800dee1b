import { endOfDay } from '../../../core/DateTimeUtil';
import { timestampMillis } from '../../../core/Id';
import { Labels } from '../../labels/Labels';
import type { Message } from './Message';

/**
 * Adds the time to each message of a chat, and a day heading wherever a new day begins. The oldest message comes first.
 * `isDayAlreadyShown` omits the heading above the first message, because the list already shows this day.
 */
export const addTimesAndDays = <M extends Pick<Message, 'id'>>(messages: readonly M[], isDayAlreadyShown = false) => {
  const { formatTime } = Labels.dateTimeFormat;
  const times = messages.map(({ id }) => timestampMillis(id));
  let dayEnds = endOfDay(times[0] ?? 0);
  return messages.map((message, index) => {
    const at = times[index]!;
    const next = times[index + 1];
    const isLastOfDay = next !== undefined && next > dayEnds;
    if (isLastOfDay) dayEnds = endOfDay(next);
    return {
      ...message,
      time: formatTime(at),
      ...(index === 0 && !isDayAlreadyShown && { dayAbove: at }),
      ...(isLastOfDay && { dayMarker: next }),
    };
  });
};
