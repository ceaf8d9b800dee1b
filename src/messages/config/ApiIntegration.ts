import {
  array,
  boolean,
  enumeration,
  int32,
  optional,
  record,
  type Type,
  taggedUnion,
  text,
  tuple,
  withDefault,
} from '../../core/Codec';
import { nameCodecOf } from '../../core/Id';
import { ContactId } from '../shared/Ids';

const ApiEvent = taggedUnion('ApiEvent', {
  OnCall: {
    originating: optional(boolean),
    state: enumeration('CallState', 'Ringing', 'Connected', 'Disconnected'),
  },
  OnEmailDetail: { originating: optional(boolean) },
});

const ApiActionUri = nameCodecOf('ApiActionUri');
const ClientAction = taggedUnion('ClientAction', {
  OpenDefaultBrowser: { uri: ApiActionUri, name: text, specs: text, replace: boolean },
  PerformXHR: {
    uri: ApiActionUri,
    parameters: withDefault(array(tuple(text, text)), []),
    requestMethod: enumeration('RequestMethod', 'GET', 'POST', 'PUT', 'DELETE'),
  },
  OpenInQuelvan: { uri: ApiActionUri },
});

const CustomerWebPage = record('CustomerWebPage', {
  uri: nameCodecOf('CustomerWebPageURI'),
  allowMultiple: boolean,
  contactId: optional(ContactId),
  group: optional(tuple(text, int32)),
});

/**
 * Integration with the company's other systems: which web pages clients open and which requests they send, for example
 * when a call is connected.
 */
export const ApiIntegration = record('ApiIntegration', {
  clientActions: withDefault(array(tuple(ApiEvent, ClientAction)), []),
  listen: optional(int32),
  customerWebPages: withDefault(array(CustomerWebPage), []),
});
export type ApiIntegration = Type<typeof ApiIntegration>;
