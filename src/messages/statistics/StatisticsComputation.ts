import { type Codec, double, family, lazy, type MemberOf, optional } from '../../core/Codec';
import { nameOf } from '../../core/Id';
import { SkillId, UserAuxId, WorkspaceId } from '../shared/Ids';
import { SourceInterval } from './SourceInterval';

const values = {
  WorkspaceSource: { wsId: optional(WorkspaceId) },
  ConstantValue: { value: double },
  AuxSource: { auxId: optional(UserAuxId) },
  Source: {
    sourceId: nameOf('SourceDefinition'),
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
const members = family('StatisticsComputation', {
  Div: operands,
  ...values,
  Multiply: operands,
  Minus: operands,
  Plus: operands,
});
