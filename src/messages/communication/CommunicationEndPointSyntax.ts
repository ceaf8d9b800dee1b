import type { AddressBookId, ContactId } from '../shared/Ids';
import type { CommunicationEndPoint } from './CommunicationEndPoint';

export const emailAddress = ({ source }: CommunicationEndPoint): string =>
  source.__tpe === 'EmailSource' ? source.email : source.account;

export const contactAndBook = (endPoint: CommunicationEndPoint): readonly [ContactId, AddressBookId] | undefined =>
  endPoint.__tpe === 'ContactEndPoint' ? [endPoint.contactId, endPoint.abId] : undefined;

export const contactId = (endPoint: CommunicationEndPoint): ContactId | undefined => contactAndBook(endPoint)?.[0];
