import { type Type, taggedUnion } from '../../core/Codec';
import { nameCodecOf } from '../../core/Id';
import { AddressBookId, ContactId, GatewayId, MailAccountName, UserId, WorkflowId } from '../shared/Ids';

/** An e-mail address of the company. */
const GatewaySource = taggedUnion('GatewaySource', {
  EmailGatewaySource: { gwId: GatewayId, account: MailAccountName },
});
/** An e-mail address outside the company. */
const RemoteSource = taggedUnion('RemoteSource', { EmailSource: { email: nameCodecOf('Email') } });

/** A sender or recipient of an e-mail, with the address used. */
export const CommunicationEndPoint = taggedUnion('CommunicationEndPoint', {
  ContactEndPoint: { contactId: ContactId, abId: AddressBookId, source: RemoteSource },
  UserEndPoint: { userId: UserId, source: GatewaySource },
  GatewayEndPoint: { source: GatewaySource },
  WorkflowEndPoint: { workflowId: WorkflowId, source: GatewaySource },
});
export type CommunicationEndPoint = Type<typeof CommunicationEndPoint>;
