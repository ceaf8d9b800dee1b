import { testWire } from '../../../test/wire';
import { ClientDashboardUpdate } from './ClientDashboardUpdate';

const team = '00000001-0000-1000-8000-000000000000';
const one = '{"value":1,"__tpe":"ConstantValue"}';
const dashboard = (components: string) => `{"label":"Calls","components":[${components}],"__tpe":"DashboardState"}`;

testWire([
  {
    title: 'reads a dashboard without components',
    codec: ClientDashboardUpdate,
    json: '{"__tpe":"DashboardState","label":"Calls"}',
    written: dashboard(''),
  },
  {
    title: 'reads components with only the required fields',
    codec: ClientDashboardUpdate,
    json: dashboard(
      `{"__tpe":"CounterComponent","label":"a"},{"__tpe":"SKeyCounter","label":"b","computation":${one}},{"__tpe":"PhoneGrid"}`,
    ),
    written: dashboard(
      `{"label":"a","items":[],"format":{"__tpe":"AsIs"},"__tpe":"CounterComponent"},{"computation":${one},"label":"b","format":{"__tpe":"AsIs"},"queryFilter":{"__tpe":"NoKey"},"__tpe":"SKeyCounter"},{"displaySetting":{"__tpe":"DisplayAll"},"__tpe":"PhoneGrid"}`,
    ),
  },
  {
    title: 'reads components with optional fields',
    codec: ClientDashboardUpdate,
    json: dashboard(
      `{"label":"a","items":[{"computation":${one},"icon":"phone","color":"red","label":"c"}],"format":{"__tpe":"SimpleTimeInterval"},"__tpe":"CounterComponent"},{"label":"b","computation":${one},"below":1,"above":2.5,"graphVertical":true,"valueType":{"__tpe":"AsIs"},"queryFilter":{"skills":["sales"],"__tpe":"Skills"},"icon":["phone","red"],"__tpe":"RichCounter"},{"displaySetting":{"teamId":"${team}","__tpe":"DisplayTeam"},"__tpe":"PhoneGrid"}`,
    ),
  },
  {
    title: 'rejects an item without an icon',
    codec: ClientDashboardUpdate,
    json: dashboard(
      `{"__tpe":"CounterComponent","label":"a","items":[{"computation":${one},"color":"red","label":"c"}]}`,
    ),
    refused:
      'Failed to read DashboardState.components: DashboardComponentFailed to read CounterComponent.items: ComputedItemFailed to read ComputedItem.icon: String',
  },
  {
    title: 'reads new values',
    codec: ClientDashboardUpdate,
    json: '{"at":5,"updated":{"calls":[[null,{"SKsales":3}]]},"__tpe":"SourceUpdated"}',
  },
]);
