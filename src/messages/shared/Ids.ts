import type { Type } from '../../core/Codec';
import { idOf, nameOf } from '../../core/Id';

/** Types for everything that identifies an object of the service: `idOf` for UUIDs, `nameOf` for other texts. */

export const AddressBookId = idOf('AddressBook');
export type AddressBookId = Type<typeof AddressBookId>;

export const AvatarId = idOf('Avatar');
export type AvatarId = Type<typeof AvatarId>;

export const CallSessionId = idOf('CallSession');
export type CallSessionId = Type<typeof CallSessionId>;

export const CommunicationMessageId = idOf('CommunicationMessage');
export type CommunicationMessageId = Type<typeof CommunicationMessageId>;

export const ContactId = idOf('Contact');
export type ContactId = Type<typeof ContactId>;

/** A company that is a customer of the service. */
export const CustomerConfigId = idOf('CustomerConfig');
export type CustomerConfigId = Type<typeof CustomerConfigId>;

/** A desk phone. */
export const CustomerDeviceId = idOf('CustomerDevice');
export type CustomerDeviceId = Type<typeof CustomerDeviceId>;

/** A push connection of a client. */
export const CxId = idOf('Connection');
export type CxId = Type<typeof CxId>;

/** A phone number in international format, such as "+420777123456". */
export const E164 = nameOf('E164Number');
export type E164 = Type<typeof E164>;

/** A company's page on Facebook. */
export const FacebookPageId = nameOf('FacebookPage');
export type FacebookPageId = Type<typeof FacebookPageId>;

/** The id of a customer on one of the company's Facebook pages, and of their messenger conversation there. */
export const FacebookPsid = nameOf('FacebookPSID');
export type FacebookPsid = Type<typeof FacebookPsid>;

export const FileId = idOf('FileContent');
export type FileId = Type<typeof FileId>;

export const GatewayId = idOf('Gateway');
export type GatewayId = Type<typeof GatewayId>;

export const HashTagId = idOf('HashTag');
export type HashTagId = Type<typeof HashTagId>;

/** The e-mail address of a mailbox. */
export const MailAccountName = nameOf('MailAccount');
export type MailAccountName = Type<typeof MailAccountName>;

export const NoteId = idOf('Note');
export type NoteId = Type<typeof NoteId>;

/** A group room in the chat between colleagues. */
export const RoomGroupId = idOf('Room');
export type RoomGroupId = Type<typeof RoomGroupId>;

export const SavedQueryId = idOf('SavedQuery');
export type SavedQueryId = Type<typeof SavedQueryId>;

/** A field of the Salesforce CRM. */
export const SFFieldId = nameOf('SFFieldId');
export type SFFieldId = Type<typeof SFFieldId>;

export const SkillId = nameOf('SkillInfo');
export type SkillId = Type<typeof SkillId>;

export const TaskId = idOf('Task');
export type TaskId = Type<typeof TaskId>;

export const TeamId = idOf('TeamInfo');
export type TeamId = Type<typeof TeamId>;

export const UserAuxId = idOf('UserAux');
export type UserAuxId = Type<typeof UserAuxId>;

export const UserId = idOf('User');
export type UserId = Type<typeof UserId>;

/** The name that a user signs in with. */
export const UserName = nameOf('User');
export type UserName = Type<typeof UserName>;

export const VoiceApplicationId = idOf('VoiceApplication');
export type VoiceApplicationId = Type<typeof VoiceApplicationId>;

export const WorkflowId = idOf('Workflow');
export type WorkflowId = Type<typeof WorkflowId>;

/** A single run of a workflow. */
export const WorkflowInstanceId = idOf('WorkflowInstance');
export type WorkflowInstanceId = Type<typeof WorkflowInstanceId>;

export const WorkspaceId = idOf('Workspace');
export type WorkspaceId = Type<typeof WorkspaceId>;
