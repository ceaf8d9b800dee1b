import { testWire } from '../../../test/wire';
import { set } from '../../core/Codec';
import { HashTag, SkillHashTag } from './HashTag';

const id = '00000001-0000-1000-8000-000000000000';

testWire([
  {
    title: 'a hashtag with a value',
    codec: HashTag,
    json: `{"hashTagId":"${id}","value":{"int":7,"__tpe":"IntValue"},"__tpe":"ValueHashTag"}`,
  },
  {
    title: 'keys of other kinds are ignored',
    codec: HashTag,
    json: `{"__tpe":"SimpleHashTag","hashTagId":"${id}","option":1}`,
    written: `{"hashTagId":"${id}","__tpe":"SimpleHashTag"}`,
  },
  {
    title: 'hashtags of different kinds with one id are different, equal ones collapse',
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
    title: 'where only skill hashtags stand, they need not name their kind',
    codec: SkillHashTag,
    json: `{"hashTagId":"${id}","option":3}`,
  },
  {
    title: 'a skill hashtag needs its option',
    codec: HashTag,
    json: `{"__tpe":"SkillHashTag","hashTagId":"${id}"}`,
    refused: 'Failed to read SkillHashTag.option: Int',
  },
]);
