import { array, boolean, record, type Type, taggedUnion, withDefault } from '../../core/Codec';
import { ReportOwner } from '../statistics/ReportOwner';
import { TallyrailStatisticsComponent } from './TallyrailStatisticsComponent';

const TallyrailStatisticsConfiguration = record('TallyrailStatisticsConfiguration', {
  owner: ReportOwner,
  components: withDefault(array(TallyrailStatisticsComponent), []),
});

/** Pushed when the statistics bar of a user, a team or the company is configured or removed. */
export const TallyrailStatisticsConfigurationUpdate = taggedUnion('TallyrailStatisticsConfigurationUpdate', {
  ConfigurationUpdate: {
    tallyrailConfigurations: withDefault(array(TallyrailStatisticsConfiguration), []),
    initial: boolean,
  },
  ConfigurationRemoved: { tallyrailConfigurations: withDefault(array(ReportOwner), []) },
});
export type TallyrailStatisticsConfigurationUpdate = Type<typeof TallyrailStatisticsConfigurationUpdate>;
