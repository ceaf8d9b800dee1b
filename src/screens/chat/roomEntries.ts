import { startOfDay } from '../../core/DateTimeUtil';
import { timestampMillis } from '../../core/Id';
import { type GroupRoomHeader, toGroupRoomHeader } from '../../messages/messaging/GroupRoomHeader';
import type { RoomInfo } from '../../messages/messaging/RoomInfo';

/** The headings in the list of rooms, each with the maximum number of days since a room's latest activity. */
const maxDaysByAge = { today: 0, lastWeek: 6, lastMonth: 29, older: Number.POSITIVE_INFINITY };
type RoomAge = keyof typeof maxDaysByAge;

/** A row in the list of rooms: a room, or the heading of an age group. */
export type RoomEntry = GroupRoomHeader | { readonly age: RoomAge };

/** Groups the rooms by the age of their latest activity, with the most recently active ones first. */
export const roomEntries = (rooms: Iterable<RoomInfo>, now: number): readonly RoomEntry[] => {
  const sorted = [...rooms]
    .map((info) => {
      const header = toGroupRoomHeader(info);
      return { header, at: timestampMillis(header.activityId) };
    })
    .sort((a, b) => a.at - b.at)
    .reverse();
  return (Object.keys(maxDaysByAge) as RoomAge[]).flatMap((age) => {
    const end = sorted.findIndex(({ at }) => at < startOfDay(now, maxDaysByAge[age]));
    const found = sorted.splice(0, end === -1 ? sorted.length : end);
    return found.length > 0 ? [{ age }, ...found.map(({ header }) => header)] : [];
  });
};
