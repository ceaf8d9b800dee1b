import { family, type Type } from '../../core/Codec';
import { nameOf } from '../../core/Id';
import { AddressBookId, ContactId, GatewayId, MailAccountName, UserId, WorkflowId } from '../shared/Ids';

/** An address of the company's own. */
const GatewaySource = family('GatewaySource', { EmailGatewaySource: { gwId: GatewayId, account: MailAccountName } });
/** An address outside the service. */
const RemoteSource = family('RemoteSource', { EmailSource: { email: nameOf('Email') } });

/** One party of an e-mail, with the address that it uses. */
export const CommunicationEndPoint = family('CommunicationEndPoint', {
  ContactEndPoint: { contactId: ContactId, abId: AddressBookId, source: RemoteSource },
  UserEndPoint: { userId: UserId, source: GatewaySource },
  GatewayEndPoint: { source: GatewaySource },
  WorkflowEndPoint: { workflowId: WorkflowId, source: GatewaySource },
});
export type CommunicationEndPoint = Type<typeof CommunicationEndPoint>;
