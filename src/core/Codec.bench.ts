import { compareTimes } from '../../test/bench';
import { array, boolean, instant, int32, optional, record, set, taggedUnion, text } from './Codec';
import { id } from './Id';

const Owner = taggedUnion('Owner', { Anonymous: {}, User: { userId: id } });
const Item = record('Item', {
  id,
  name: text,
  due: record('Due', { due: instant, alertBefore: optional(int32) }),
  owner: Owner,
  tags: set(text),
  open: boolean,
});
const idOf = (i: number) => `${String(i).padStart(8, '0')}-0b0a-11f1-8000-0123456789ab`;
const page = JSON.stringify(
  Array.from({ length: 10_000 }, (_, i) => ({
    id: idOf(i),
    name: `Item ${i}`,
    due: { due: String(1_766_620_800_000 + i) },
    owner: { userId: idOf(i + 1), __tpe: 'User' },
    tags: ['a', `b${i}`],
    open: i % 2 === 0,
  })),
);
const parsed = JSON.parse(page);
const Page = array(Item);

compareTimes(
  'Decoding 10,000 nested records, compared to JSON.parse',
  () => Page.read(parsed),
  () => JSON.parse(page),
);
