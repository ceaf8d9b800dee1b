import { expect, test } from 'vitest';
import { testWire } from '../../../test/wire';
import { ClientContactUpdate } from './ClientContactUpdate';
import { Contact } from './Contact';
import { ContactQuery } from './ContactQuery';
import * as ContactQuerySyntax from './ContactQuerySyntax';
import { CreateContact } from './CreateContact';

const anna = '00000001-0000-1000-8000-000000000000';
const firm = '00000002-0000-1000-8000-000000000000';
const tag = '00000003-0000-1000-8000-000000000000';
const user = '00000004-0000-1000-8000-000000000000';

testWire([
  {
    title: 'reads a contact with only the required fields',
    codec: Contact,
    json: `{"id":"${anna}","tpe":{"extra":1,"__tpe":"AnonymousBusinessChat"},"relation":[],"skills":[],"hashTags":{},"merged":[]}`,
    value: {
      id: anna,
      tpe: { __tpe: 'AnonymousBusinessChat' },
      phoneNumbers: [],
      emails: [],
      relation: new Set(),
      version: 0n,
      skills: new Set(),
      hashTags: new Map(),
      merged: new Set(),
      messenger: new Map(),
      businessChat: new Map(),
      azureBotServices: new Map(),
    },
    written: `{"id":"${anna}","tpe":{"__tpe":"AnonymousBusinessChat"},"phoneNumbers":[],"emails":[],"relation":[],"version":"0","skills":[],"hashTags":{},"merged":[],"messenger":{},"businessChat":{},"azureBotServices":{}}`,
  },
  {
    title: 'reads a contact with all fields',
    codec: Contact,
    json:
      `{"id":"${anna}","tpe":{"label":"Sales","salutation":"Ing.","firstName":"Anna","lastName":"Nováková","gender":"Female","dateOfBirth":3653,"__tpe":"Person"},` +
      '"phoneNumbers":[{"tpe":{"tag":"Cottage","__tpe":"Custom"},"phone":"+420777123456"},{"tpe":{"__tpe":"Mobile"},"phone":"+420777123457"}],' +
      `"emails":[{"tpe":{"__tpe":"Work"},"email":"anna@example.com","quelvan":"${user}"}],` +
      '"address":{"street":"Dlouhá 1","city":"Praha","location":{"lat":50.09,"lng":14.42}},' +
      `"relation":["${firm}"],"deactivated":{"by":"${user}","at":"1766620800000","to":"${firm}","__tpe":"Merged"},"version":"9223372036854775808",` +
      `"skills":["sales"],"hashTags":{"${tag}":{"hashTagId":"${tag}","__tpe":"SimpleHashTag"}},"merged":["${firm}"],"messenger":{"page":"psid"},` +
      '"businessChat":{"business":"customer"},"azureBotServices":{"app":{"channels":{"webchat":"account"}}},"language":"cs_CZ"}',
  },
  {
    title: 'rejects a contact without a list of relations',
    codec: Contact,
    json: `{"id":"${anna}","tpe":{"phone":true,"__tpe":"Anonymous"},"skills":[],"hashTags":{},"merged":[]}`,
    refused: 'Failed to read Contact.relation: Id',
  },
  {
    title: 'rejects a phone number without a type',
    codec: Contact,
    json: `{"id":"${anna}","tpe":{"phone":true,"__tpe":"Anonymous"},"phoneNumbers":[{"phone":"+420777123456"}]}`,
    refused:
      'Failed to read Contact.phoneNumbers: ContactPhoneNumberFailed to read ContactPhoneNumber.tpe: ContactPhoneType',
  },
  {
    title: 'writes a query with all conditions',
    codec: ContactQuery,
    json:
      `{"fullText":"nov","gender":"Male","contactType":["People","Anonymous"],"externalId":"7","hasQuelvan":false,"relation":["${firm}"],` +
      `"skills":["sales"],"hashTags":[{"hashTagId":"${tag}","option":2,"__tpe":"SkillHashTag"}],"isCallable":true,"includeDeactivated":true}`,
  },
  {
    title: 'writes a new contact with a mobile number',
    codec: CreateContact,
    json: '{"tpe":{"phone":true,"__tpe":"Anonymous"},"phoneNumbers":[[{"__tpe":"Mobile"},"+420777123456"]]}',
    written:
      '{"tpe":{"phone":true,"__tpe":"Anonymous"},"phoneNumbers":[[{"__tpe":"Mobile"},"+420777123456"]],"emails":[],"relation":[],"skills":[],"hashTags":{}}',
  },
  {
    title: 'writes changes to all parts of a contact',
    codec: ClientContactUpdate,
    json:
      `{"contactId":"${anna}","updates":[` +
      '{"current":{"phone":false,"__tpe":"Anonymous"},"update":{"name":"Firm","__tpe":"Group"},"__tpe":"ContactTypeUpdate"},' +
      '{"update":[{"tag":"Cottage","__tpe":"Custom"},"+420777123456"],"idx":2,"__tpe":"ContactPhoneNumberUpdate"},' +
      '{"current":[{"__tpe":"Work"},"anna@example.com"],"__tpe":"ContactEmailUpdate"},' +
      '{"update":{"street":"Dlouhá 1"},"__tpe":"ContactAddressUpdate"},' +
      `{"remove":["${firm}"],"add":["${anna}"],"__tpe":"ContactRelationUpdate"},` +
      '{"current":["sales"],"update":[],"__tpe":"ContactSkillUpdate"},' +
      `{"remove":["${tag}"],"add":{},"__tpe":"ContactHashTagUpdate"}]}`,
  },
]);

test('writes a query without conditions', () => {
  expect(JSON.stringify(ContactQuery.write(ContactQuerySyntax.empty))).toBe(
    '{"contactType":[],"relation":[],"skills":[],"hashTags":[],"includeDeactivated":false}',
  );
});
