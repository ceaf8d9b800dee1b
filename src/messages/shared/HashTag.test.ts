import { testWire } from '../../../test/wire';
import { set } from '../../core/Codec';
import { HashTag, SkillHashTag } from './HashTag';

const id = '00000001-0000-1000-8000-000000000000';

testWire([
  {
    title: 'reads a hashtag with a value',
    codec: HashTag,
    json: `{"hashTagId":"${id}","value":{"int":7,"__tpe":"IntValue"},"__tpe":"ValueHashTag"}`,
  },
  {
    title: 'ignores the fields of other hashtag types',
    codec: HashTag,
    json: `{"__tpe":"SimpleHashTag","hashTagId":"${id}","option":1}`,
    written: `{"hashTagId":"${id}","__tpe":"SimpleHashTag"}`,
  },
  {
    title: 'removes only equal hashtags from a set, not those that share an id',
    codec: set(HashTag),
    json: `[{"__tpe":"SimpleHashTag","hashTagId":"${id}"},{"__tpe":"SkillHashTag","hashTagId":"${id}","option":1},
      {"__tpe":"SkillHashTag","hashTagId":"${id}","option":2},{"__tpe":"SimpleHashTag","hashTagId":"${id}"}]`,
    value: new Set([
      { __tpe: 'SimpleHashTag', hashTagId: id },
      { __tpe: 'SkillHashTag', hashTagId: id, option: 1 },
      { __tpe: 'SkillHashTag', hashTagId: id, option: 2 },
    ]),
    written: `[{"hashTagId":"${id}","__tpe":"SimpleHashTag"},{"hashTagId":"${id}","option":1,"__tpe":"SkillHashTag"},{"hashTagId":"${id}","option":2,"__tpe":"SkillHashTag"}]`,
  },
  {
    title: 'reads a skill hashtag without the field "__tpe" if no other type is possible',
    codec: SkillHashTag,
    json: `{"hashTagId":"${id}","option":3}`,
  },
  {
    title: 'rejects a skill hashtag without an option',
    codec: HashTag,
    json: `{"__tpe":"SkillHashTag","hashTagId":"${id}"}`,
    refused: 'Failed to read SkillHashTag.option: Int',
  },
]);
