import { startOfDay } from '../../core/DateTimeUtil';
import { timestampMillis } from '../../core/Id';
import { type GroupRoomHeader, groupRoomHeader } from '../../messages/messaging/GroupRoomHeader';
import type { RoomInfo } from '../../messages/messaging/RoomInfo';

/** On which day before this one the latest activity in a room was at the earliest. */
const ages = { today: 0, lastWeek: 6, lastMonth: 29, older: Number.POSITIVE_INFINITY };
type RoomAge = keyof typeof ages;

/** A row of the list of rooms: a room, or the heading above those of one age. */
export type RoomEntry = GroupRoomHeader | { readonly age: RoomAge };

/** The rooms, the latest activity first. */
export const roomEntries = (rooms: Iterable<RoomInfo>, now: number): readonly RoomEntry[] => {
  const sorted = [...rooms]
    .map((info) => {
      const header = groupRoomHeader(info);
      return { header, at: timestampMillis(header.activityId) };
    })
    .sort((a, b) => a.at - b.at)
    .reverse();
  return (Object.keys(ages) as RoomAge[]).flatMap((age) => {
    const end = sorted.findIndex(({ at }) => at < startOfDay(now, ages[age]));
    const found = sorted.splice(0, end === -1 ? sorted.length : end);
    return found.length > 0 ? [{ age }, ...found.map(({ header }) => header)] : [];
  });
};
