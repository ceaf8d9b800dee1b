import { testWire } from '../../../test/wire';
import { ActiveCallState } from './ActiveCallState';
import { CallEndPoint } from './CallEndPoint';
import { CallSessionReleaseCause } from './CallSessionReleaseCause';
import { DialRequest } from './DialRequest';
import { FullCallInfo } from './FullCallInfo';
import { MissedCallCandidate } from './MissedCallCandidate';
import { RecentDial } from './RecentDial';
import { SessionDirection } from './SessionDirection';
import { WebRTCEvent } from './WebRTCEvent';

const id = (last: number) => `"00000000-0000-1000-8000-00000000000${last}"`;

testWire([
  {
    title: 'the contact is called at a number',
    codec: DialRequest,
    json: `{"target":{"abId":${id(1)},"contactId":${id(2)},"specificTarget":{"number":"+420777123456","__tpe":"E164NumberTarget"},"__tpe":"ContactTarget"},"skills":["sales"],"hashTags":[],"mediaSource":{"appId":"a","__tpe":"APNSource"}}`,
  },
  {
    title: 'the contact takes part through a user',
    codec: CallEndPoint,
    json: `{"contactId":${id(1)},"numberOrUser":{"R":${id(2)}},"__tpe":"ContactEndPoint"}`,
  },
  {
    title: 'a party is neither a number nor a user',
    codec: CallEndPoint,
    json: `{"contactId":${id(1)},"numberOrUser":{},"__tpe":"ContactEndPoint"}`,
    refused: 'Failed to read ContactEndPoint.numberOrUser: String or IdMissing either L or R side {}',
  },
  {
    title: 'a call that rings',
    codec: FullCallInfo,
    json: `{"sessionId":${id(1)},"outgoing":false,"otherPartyContactId":[${id(2)},${id(3)}],"ringing":5,"released":false,"skills":[{"id":"sales","label":"Sales","colorScheme":2}]}`,
    written: `{"sessionId":${id(1)},"outgoing":false,"otherPartyContactId":[${id(2)},${id(3)}],"ringing":5,"released":false,"skills":[{"id":"sales","label":"Sales","colorScheme":2,"priority":"Normal","shape":"circle","disableManualAssign":false}],"hashTags":[]}`,
  },
  {
    title: 'a call without its skills',
    codec: FullCallInfo,
    json: `{"sessionId":${id(1)},"outgoing":false,"ringing":5,"released":false}`,
    refused: 'Failed to read FullCallInfo.skills: SkillInfo',
  },
  {
    title: 'a simple call was not transferred unless it says so',
    codec: ActiveCallState,
    json: `{"sessionId":${id(1)},"ringing":1,"held":[2,true],"outgoing":true,"skills":[],"otherParty":{"__tpe":"AnonymousEndPoint"},"released":false,"__tpe":"SimpleCall"}`,
    written: `{"sessionId":${id(1)},"ringing":1,"held":[2,true],"outgoing":true,"skills":[],"otherParty":{"__tpe":"AnonymousEndPoint"},"remoteTransfer":false,"released":false,"__tpe":"SimpleCall"}`,
  },
  {
    title: 'an active call has to say whether it was transferred',
    codec: ActiveCallState,
    json: `{"sessionId":${id(1)},"localParty":{"__tpe":"AnonymousEndPoint"},"localPartyLeg":"a","otherParty":{"__tpe":"AnonymousEndPoint"},"outgoing":true,"ringing":1,"released":false,"skills":[],"__tpe":"ActiveCallInfo"}`,
    refused: 'Failed to read ActiveCallInfo.remoteTransfer: Boolean',
  },
  {
    title: "the customer's own end names no type, the other one does",
    codec: SessionDirection,
    json: `{"from":{"ccId":${id(1)},"partition":3,"tpe":{"userId":${id(2)},"contact":[${id(3)},${id(4)}],"__tpe":"User"},"__tpe":"ignored"},"to":{"__tpe":"PublicCallLegContext"},"__tpe":"Originating"}`,
    written: `{"from":{"ccId":${id(1)},"partition":3,"tpe":{"userId":${id(2)},"contact":[${id(3)},${id(4)}],"__tpe":"User"}},"to":{"__tpe":"PublicCallLegContext"},"__tpe":"Originating"}`,
  },
  {
    title: 'the other end without its type',
    codec: SessionDirection,
    json: `{"from":{},"to":{"ccId":${id(1)},"partition":3,"tpe":{"deviceId":${id(2)},"__tpe":"Device"}},"__tpe":"Terminating"}`,
    refused:
      'Failed to read Terminating.from: CallLegContextInvalid sealed trait type. Expected CustomerCallLegContext,PublicCallLegContext, got {}, alts:CustomerCallLegContext,PublicCallLegContext',
  },
  {
    title: 'a call failed with a status',
    codec: CallSessionReleaseCause,
    json: '{"rsn":"BUSY_HERE","descr":"engaged","__tpe":"Failure"}',
  },
  {
    title: 'the code of a status does not travel',
    codec: CallSessionReleaseCause,
    json: '{"rsn":486,"__tpe":"Failure"}',
    refused: 'Failed to read Failure.rsn: SipResponseStatusExpected type string, got number',
  },
  {
    title: 'a proposed task that anyone may take',
    codec: MissedCallCandidate,
    json: '{"dueAt":{"due":"1766620800000"},"completeWhenConnected":true}',
  },
  {
    title: 'media is requested',
    codec: WebRTCEvent,
    json: `{"legId":{"sessionId":${id(1)},"tag":"i"},"userId":${id(2)},"nodeId":${id(3)},"event":{"__tpe":"RequestMedia"}}`,
  },
  {
    title: 'media is answered without a description',
    codec: WebRTCEvent,
    json: `{"legId":{"sessionId":${id(1)},"tag":"i"},"userId":${id(2)},"nodeId":${id(3)},"event":{"connectionId":${id(4)},"__tpe":"MediaAnswer"}}`,
    refused: 'Failed to read WebRTCEvent.event: WebRTCEventTypeFailed to read MediaAnswer.sdp: String',
  },
  { title: 'a recent dial may name nobody', codec: RecentDial, json: '{}' },
]);
