import { Effect } from '../../effect';
import * as CallingStateSyntax from '../../session/CallingStateSyntax';
import { TitleNavBar } from '../../ui/components/TitleNavBar';
import { screen } from '../../ui/framework/kinds';
import { type ScreenRows, stayHere } from '../../ui/framework/ScreenRow';
import { Labels } from '../../ui/labels/Labels';
import { ContactListHeader } from '../contact/ContactListHeader';
import { onContactListEvent, openList } from '../contact/contactLists';
import { CallPage } from './CallScreen';
import { CallTransferScreen, callTransferProps, handleCallLegAction } from './CallTransferScreen';

export const callRows = {
  CallTransfer: {
    prepare: (_, session) => openList(session, 'transferList'),
    screen: screen(CallTransferScreen, callTransferProps, handleCallLegAction),
    header: (_, session) => (
      <ContactListHeader
        leading="back"
        title={Labels.navigation.selectContact}
        list="transferList"
        addressBookId={session.state.now().addressBook.addressBookId}
        signal={(event) => onContactListEvent(session, 'transferList', event)}
      />
    ),
    opens: 'InPlace',
    release: (_, { runtime, state }) =>
      state.now().navigationState.some(({ __tpe }) => __tpe === 'CallTransfer')
        ? Effect.void
        : runtime.addressBook.resetTransferList,
  },
  Call: {
    prepare: ({ leg }, { state }) =>
      Effect.suspend(() => (CallingStateSyntax.callOf(state.now().calling, leg) ? Effect.void : stayHere)),
    screen: CallPage,
    header: () => <TitleNavBar />,
  },
} satisfies ScreenRows;
