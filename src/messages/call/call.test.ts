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
    title: 'writes a call to a phone number of a contact',
    codec: DialRequest,
    json: `{"target":{"abId":${id(1)},"contactId":${id(2)},"specificTarget":{"number":"+420777123456","__tpe":"E164NumberTarget"},"__tpe":"ContactTarget"},"skills":["sales"],"hashTags":[],"mediaSource":{"appId":"a","__tpe":"APNSource"}}`,
  },
  {
    title: 'reads a contact who takes part in a call as a user of the service',
    codec: CallEndPoint,
    json: `{"contactId":${id(1)},"numberOrUser":{"R":${id(2)}},"__tpe":"ContactEndPoint"}`,
  },
  {
    title: 'rejects a contact whose field "numberOrUser" is empty',
    codec: CallEndPoint,
    json: `{"contactId":${id(1)},"numberOrUser":{},"__tpe":"ContactEndPoint"}`,
    refused: 'Failed to read ContactEndPoint.numberOrUser: String or IdMissing either L or R side {}',
  },
  {
    title: 'reads a ringing call',
    codec: FullCallInfo,
    json: `{"sessionId":${id(1)},"outgoing":false,"otherPartyContactId":[${id(2)},${id(3)}],"ringing":5,"released":false,"skills":[{"id":"sales","label":"Sales","colorScheme":2}]}`,
    written: `{"sessionId":${id(1)},"outgoing":false,"otherPartyContactId":[${id(2)},${id(3)}],"ringing":5,"released":false,"skills":[{"id":"sales","label":"Sales","colorScheme":2,"priority":"Normal","shape":"circle","disableManualAssign":false}],"hashTags":[]}`,
  },
  {
    title: 'rejects a call without a list of skills',
    codec: FullCallInfo,
    json: `{"sessionId":${id(1)},"outgoing":false,"ringing":5,"released":false}`,
    refused: 'Failed to read FullCallInfo.skills: SkillInfo',
  },
  {
    title: 'reads a missing field "remoteTransfer" of a simple call as false',
    codec: ActiveCallState,
    json: `{"sessionId":${id(1)},"ringing":1,"held":[2,true],"outgoing":true,"skills":[],"otherParty":{"__tpe":"AnonymousEndPoint"},"released":false,"__tpe":"SimpleCall"}`,
    written: `{"sessionId":${id(1)},"ringing":1,"held":[2,true],"outgoing":true,"skills":[],"otherParty":{"__tpe":"AnonymousEndPoint"},"remoteTransfer":false,"released":false,"__tpe":"SimpleCall"}`,
  },
  {
    title: 'rejects an active call without the field "remoteTransfer"',
    codec: ActiveCallState,
    json: `{"sessionId":${id(1)},"localParty":{"__tpe":"AnonymousEndPoint"},"localPartyLeg":"a","otherParty":{"__tpe":"AnonymousEndPoint"},"outgoing":true,"ringing":1,"released":false,"skills":[],"__tpe":"ActiveCallInfo"}`,
    refused: 'Failed to read ActiveCallInfo.remoteTransfer: Boolean',
  },
  {
    title: 'ignores the "__tpe" of the caller in an outgoing call, but reads the "__tpe" of the called party',
    codec: SessionDirection,
    json: `{"from":{"ccId":${id(1)},"partition":3,"tpe":{"userId":${id(2)},"contact":[${id(3)},${id(4)}],"__tpe":"User"},"__tpe":"ignored"},"to":{"__tpe":"PublicCallLegContext"},"__tpe":"Originating"}`,
    written: `{"from":{"ccId":${id(1)},"partition":3,"tpe":{"userId":${id(2)},"contact":[${id(3)},${id(4)}],"__tpe":"User"}},"to":{"__tpe":"PublicCallLegContext"},"__tpe":"Originating"}`,
  },
  {
    title: 'rejects an incoming call whose caller has no field "__tpe"',
    codec: SessionDirection,
    json: `{"from":{},"to":{"ccId":${id(1)},"partition":3,"tpe":{"deviceId":${id(2)},"__tpe":"Device"}},"__tpe":"Terminating"}`,
    refused:
      'Failed to read Terminating.from: CallLegContextInvalid sealed trait type. Expected CustomerCallLegContext,PublicCallLegContext, got {}, alts:CustomerCallLegContext,PublicCallLegContext',
  },
  {
    title: 'reads the status of a failed call',
    codec: CallSessionReleaseCause,
    json: '{"rsn":"BUSY_HERE","descr":"engaged","__tpe":"Failure"}',
  },
  {
    title: 'rejects a numeric status code in place of the status name',
    codec: CallSessionReleaseCause,
    json: '{"rsn":486,"__tpe":"Failure"}',
    refused: 'Failed to read Failure.rsn: SipResponseStatusExpected type string, got number',
  },
  {
    title: 'reads a proposed task that is assignable to anyone',
    codec: MissedCallCandidate,
    json: '{"dueAt":{"due":"1766620800000"},"completeWhenConnected":true}',
  },
  {
    title: 'reads a request for media',
    codec: WebRTCEvent,
    json: `{"legId":{"sessionId":${id(1)},"tag":"i"},"userId":${id(2)},"nodeId":${id(3)},"event":{"__tpe":"RequestMedia"}}`,
  },
  {
    title: 'rejects a media answer without a session description',
    codec: WebRTCEvent,
    json: `{"legId":{"sessionId":${id(1)},"tag":"i"},"userId":${id(2)},"nodeId":${id(3)},"event":{"connectionId":${id(4)},"__tpe":"MediaAnswer"}}`,
    refused: 'Failed to read WebRTCEvent.event: WebRTCEventTypeFailed to read MediaAnswer.sdp: String',
  },
  { title: 'reads a recent call without a party', codec: RecentDial, json: '{}' },
]);
