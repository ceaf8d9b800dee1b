import type { Type } from '../../core/Codec';
import { idCodecOf, nameCodecOf } from '../../core/Id';

/** Ids of the service's objects. `idCodecOf` is for ids that are UUIDs, `nameCodecOf` for all others. */

export const AddressBookId = idCodecOf('AddressBook');
export type AddressBookId = Type<typeof AddressBookId>;

export const AvatarId = idCodecOf('Avatar');
export type AvatarId = Type<typeof AvatarId>;

export const CallSessionId = idCodecOf('CallSession');
export type CallSessionId = Type<typeof CallSessionId>;

export const CommunicationMessageId = idCodecOf('CommunicationMessage');
export type CommunicationMessageId = Type<typeof CommunicationMessageId>;

export const ContactId = idCodecOf('Contact');
export type ContactId = Type<typeof ContactId>;

/** A company that is a customer of the service. */
export const CustomerConfigId = idCodecOf('CustomerConfig');
export type CustomerConfigId = Type<typeof CustomerConfigId>;

/** A desk phone. */
export const CustomerDeviceId = idCodecOf('CustomerDevice');
export type CustomerDeviceId = Type<typeof CustomerDeviceId>;

/** A push connection of a client. */
export const CxId = idCodecOf('Connection');
export type CxId = Type<typeof CxId>;

/** A phone number in international format, such as "+420777123456". */
export const E164 = nameCodecOf('E164Number');
export type E164 = Type<typeof E164>;

/** A company's page on Facebook. */
export const FacebookPageId = nameCodecOf('FacebookPage');
export type FacebookPageId = Type<typeof FacebookPageId>;

/** Identifies a customer on one of the company's Facebook pages, and their Messenger conversation with that page. */
export const FacebookPsid = nameCodecOf('FacebookPSID');
export type FacebookPsid = Type<typeof FacebookPsid>;

export const FileId = idCodecOf('FileContent');
export type FileId = Type<typeof FileId>;

export const GatewayId = idCodecOf('Gateway');
export type GatewayId = Type<typeof GatewayId>;

export const HashTagId = idCodecOf('HashTag');
export type HashTagId = Type<typeof HashTagId>;

/** The e-mail address of a mailbox. */
export const MailAccountName = nameCodecOf('MailAccount');
export type MailAccountName = Type<typeof MailAccountName>;

export const NoteId = idCodecOf('Note');
export type NoteId = Type<typeof NoteId>;

/** A group room in the chat between colleagues. */
export const RoomGroupId = idCodecOf('Room');
export type RoomGroupId = Type<typeof RoomGroupId>;

export const SavedQueryId = idCodecOf('SavedQuery');
export type SavedQueryId = Type<typeof SavedQueryId>;

/** A field of the Salesforce CRM. */
export const SFFieldId = nameCodecOf('SFFieldId');
export type SFFieldId = Type<typeof SFFieldId>;

export const SkillId = nameCodecOf('SkillInfo');
export type SkillId = Type<typeof SkillId>;

export const TaskId = idCodecOf('Task');
export type TaskId = Type<typeof TaskId>;

export const TeamId = idCodecOf('TeamInfo');
export type TeamId = Type<typeof TeamId>;

export const UserAuxId = idCodecOf('UserAux');
export type UserAuxId = Type<typeof UserAuxId>;

export const UserId = idCodecOf('User');
export type UserId = Type<typeof UserId>;

/** The name that a user signs in with. */
export const UserName = nameCodecOf('User');
export type UserName = Type<typeof UserName>;

export const VoiceApplicationId = idCodecOf('VoiceApplication');
export type VoiceApplicationId = Type<typeof VoiceApplicationId>;

export const WorkflowId = idCodecOf('Workflow');
export type WorkflowId = Type<typeof WorkflowId>;

/** A single run of a workflow. */
export const WorkflowInstanceId = idCodecOf('WorkflowInstance');
export type WorkflowInstanceId = Type<typeof WorkflowInstanceId>;

export const WorkspaceId = idCodecOf('Workspace');
export type WorkspaceId = Type<typeof WorkspaceId>;
