import { family, type Type } from '../../core/Codec';
import { nameOf } from '../../core/Id';
import { AddressBookId, ContactId, GatewayId, MailAccountName, UserId, WorkflowId } from '../shared/Ids';

/** An e-mail address of the company. */
const GatewaySource = family('GatewaySource', { EmailGatewaySource: { gwId: GatewayId, account: MailAccountName } });
/** An e-mail address outside the company. */
const RemoteSource = family('RemoteSource', { EmailSource: { email: nameOf('Email') } });

/** A sender or recipient of an e-mail, with the address used. */
export const CommunicationEndPoint = family('CommunicationEndPoint', {
  ContactEndPoint: { contactId: ContactId, abId: AddressBookId, source: RemoteSource },
  UserEndPoint: { userId: UserId, source: GatewaySource },
  GatewayEndPoint: { source: GatewaySource },
  WorkflowEndPoint: { workflowId: WorkflowId, source: GatewaySource },
});
export type CommunicationEndPoint = Type<typeof CommunicationEndPoint>;
