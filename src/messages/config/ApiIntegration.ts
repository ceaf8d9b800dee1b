import {
  array,
  boolean,
  enumeration,
  family,
  int32,
  optional,
  record,
  type Type,
  text,
  tuple,
  withDefault,
} from '../../core/Codec';
import { nameOf } from '../../core/Id';
import { ContactId } from '../shared/Ids';

const ApiEvent = family('ApiEvent', {
  OnCall: {
    originating: optional(boolean),
    state: enumeration('CallState', 'Ringing', 'Connected', 'Disconnected'),
  },
  OnEmailDetail: { originating: optional(boolean) },
});

const ApiActionUri = nameOf('ApiActionUri');
const ClientAction = family('ClientAction', {
  OpenDefaultBrowser: { uri: ApiActionUri, name: text, specs: text, replace: boolean },
  PerformXHR: {
    uri: ApiActionUri,
    parameters: withDefault(array(tuple(text, text)), []),
    requestMethod: enumeration('RequestMethod', 'GET', 'POST', 'PUT', 'DELETE'),
  },
  OpenInQuelvan: { uri: ApiActionUri },
});

const CustomerWebPage = record('CustomerWebPage', {
  uri: nameOf('CustomerWebPageURI'),
  allowMultiple: boolean,
  contactId: optional(ContactId),
  group: optional(tuple(text, int32)),
});

/** What clients do for the company's other systems when there is a call, or when an e-mail is opened. */
export const ApiIntegration = record('ApiIntegration', {
  clientActions: withDefault(array(tuple(ApiEvent, ClientAction)), []),
  listen: optional(int32),
  customerWebPages: withDefault(array(CustomerWebPage), []),
});
export type ApiIntegration = Type<typeof ApiIntegration>;
