import { Effect } from '../../effect';
import * as CallingStateSyntax from '../../session/CallingStateSyntax';
import { TitleNavBar } from '../../ui/components/TitleNavBar';
import { screen } from '../../ui/framework/kinds';
import { type ScreenRows, stayHere } from '../../ui/framework/ScreenRow';
import { contactListHeader } from '../contact/ContactListHeader';
import { openList } from '../contact/contactLists';
import { CallPage } from './CallScreen';
import { CallTransferScreen, callTransferProps, handleCallLegAction } from './CallTransferScreen';

export const callRows = {
  CallTransfer: {
    prepare: (_, session) => openList(session, 'transferList'),
    screen: screen(CallTransferScreen, callTransferProps, handleCallLegAction),
    header: contactListHeader('transferList'),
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
    noticeTop: 0,
  },
} satisfies ScreenRows;
