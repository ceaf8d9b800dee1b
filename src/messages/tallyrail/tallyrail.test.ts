import { testWire } from '../../../test/wire';
import { ClientTallyrailStatisticsUpdate } from './ClientTallyrailStatisticsUpdate';
import { TallyrailStatisticsConfigurationUpdate } from './TallyrailStatisticsConfigurationUpdate';

const one = '{"value":1,"__tpe":"ConstantValue"}';

testWire([
  {
    title: 'reads counters with only the required fields',
    codec: ClientTallyrailStatisticsUpdate,
    json: `{"__tpe":"TallyrailStatisticsState","components":[{"__tpe":"TallyrailSKeyCounter","label":"a","computation":${one}},{"__tpe":"TallyrailRichCounter","label":"b","computation":${one}}]}`,
    written: `{"components":[{"label":"a","computation":${one},"sourceData":"CurrentUser","queryFilter":{"skills":[],"__tpe":"Skills"},"format":{"__tpe":"AsIs"},"__tpe":"TallyrailSKeyCounter"},{"label":"b","computation":${one},"sourceData":"CurrentUser","hasPieChart":false,"valueType":{"__tpe":"AsIs"},"queryFilter":{"__tpe":"NoKey"},"__tpe":"TallyrailRichCounter"}],"__tpe":"TallyrailStatisticsState"}`,
  },
  {
    title: 'ignores the time of new values',
    codec: ClientTallyrailStatisticsUpdate,
    json: '{"__tpe":"TallyrailSourceUpdated","at":"today","updated":{}}',
    written: '{"updated":{},"__tpe":"TallyrailSourceUpdated"}',
  },
  {
    title: "reads the company's statistics bar",
    codec: TallyrailStatisticsConfigurationUpdate,
    json: `{"tallyrailConfigurations":[{"owner":{"__tpe":"Customer"},"components":[{"label":"a","items":[{"computation":${one},"icon":"phone","color":"red","sourceData":"AllUsers","queryFilter":{"__tpe":"NoKey"}}],"format":{"__tpe":"AsIs"},"__tpe":"TallyrailCounterComponent"}]}],"initial":true,"__tpe":"ConfigurationUpdate"}`,
  },
  {
    title: 'rejects a statistics bar without an owner',
    codec: TallyrailStatisticsConfigurationUpdate,
    json: '{"__tpe":"ConfigurationUpdate","initial":true,"tallyrailConfigurations":[{}]}',
    refused:
      'Failed to read ConfigurationUpdate.tallyrailConfigurations: TallyrailStatisticsConfigurationFailed to read TallyrailStatisticsConfiguration.owner: ReportOwner',
  },
  {
    title: 'reads the owner of a removed statistics bar',
    codec: TallyrailStatisticsConfigurationUpdate,
    json: '{"tallyrailConfigurations":[{"__tpe":"Customer"}],"__tpe":"ConfigurationRemoved"}',
  },
]);
