import { type Codec, double, lazy, type MemberOf, optional, taggedUnion } from '../../core/Codec';
import { nameCodecOf } from '../../core/Id';
import { SkillId, UserAuxId, WorkspaceId } from '../shared/Ids';
import { SourceInterval } from './SourceInterval';

const values = {
  WorkspaceSource: { wsId: optional(WorkspaceId) },
  ConstantValue: { value: double },
  AuxSource: { auxId: optional(UserAuxId) },
  Source: {
    sourceId: nameCodecOf('SourceDefinition'),
    interval: optional(SourceInterval),
    skillId: optional(SkillId),
  },
};

/** The formula that computes the value of a counter from the statistics of the service. */
export type StatisticsComputation =
  | MemberOf<typeof values>
  | {
      readonly __tpe: 'Div' | 'Multiply' | 'Minus' | 'Plus';
      readonly cmp1: StatisticsComputation;
      readonly cmp2: StatisticsComputation;
    };
export const StatisticsComputation: Codec<StatisticsComputation> = lazy('StatisticsComputation', () => members);

const operands = { cmp1: StatisticsComputation, cmp2: StatisticsComputation };
const members = taggedUnion('StatisticsComputation', {
  Div: operands,
  ...values,
  Multiply: operands,
  Minus: operands,
  Plus: operands,
});
