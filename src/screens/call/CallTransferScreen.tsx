import { StyleSheet, Text, View } from 'react-native';
import { isDeepEqual } from '../../core/isDeepEqual';
import { loadingPages } from '../../core/Pages';
import { Effect } from '../../effect';
import type { CallEndPoint } from '../../messages/call/CallEndPoint';
import * as ContactSyntax from '../../messages/contact/ContactSyntax';
import type { CallSessionId } from '../../messages/shared/Ids';
import * as UserInfoSyntax from '../../messages/user/UserInfoSyntax';
import type { Route } from '../../services/navigation/Route';
import type { ActiveCall } from '../../session/call/CallingState';
import * as CallingStateSyntax from '../../session/call/CallingStateSyntax';
import type { Session } from '../../session/Session';
import { getCallPartyName } from '../../ui/components/call/getCallPartyName';
import { FixedHeightContainer } from '../../ui/components/FixedHeightContainer';
import { Footer } from '../../ui/components/Footer';
import { Icon } from '../../ui/components/Icon';
import { ListHeader } from '../../ui/components/ListHeader';
import { runOrNotify } from '../../ui/components/runOrNotify';
import { connectScreen, SourcedComponent } from '../../ui/framework/kinds';
import type { ScreenDefinition } from '../../ui/framework/ScreenDefinition';
import { Labels } from '../../ui/labels/Labels';
import { Button } from '../../ui/native/Button';
import { List } from '../../ui/native/list/List';
import { makeNoResultsPlaceholder } from '../../ui/native/list/placeholders';
import { Colors } from '../../ui/style/Colors';
import { Container } from '../../ui/style/Container';
import { Dimensions } from '../../ui/style/Dimensions';
import { FontSize } from '../../ui/style/FontSize';
import { Icons } from '../../ui/style/Icons';
import type { ContactListDataMobile } from '../contact/ContactListDataMobile';
import { makeContactListHeader } from '../contact/ContactListHeader';
import { ContactUserListItem, withSelection } from '../contact/ContactUserListItem';
import {
  type ContactListEvent,
  type ContactListKey,
  getContactRowsSource,
  onContactListEvent,
  prepareContactList,
} from '../contact/contactLists';
import { type Colleagues, listFreeColleagues } from './transferTargets';

interface CallTransferScreen extends Colleagues, ContactListKey {
  /** The user's calls, except the one that is being transferred. */
  readonly otherCalls: readonly ActiveCall[];
}
/** The target of a transfer: another of the user's calls, or a contact or colleague. */
type TransferTarget =
  | { readonly __tpe: 'TransferSession'; readonly targetSessionId: CallSessionId }
  | { readonly __tpe: 'TransferParty'; readonly party: CallEndPoint };

interface Choice {
  readonly name: string;
  readonly target: TransferTarget;
}
type Row = string | ContactUserListItem;
const isHeading = (row: Row) => typeof row === 'string';
const keyOf = (row: Row) => (typeof row === 'string' ? row : row.party.id);

interface Targets extends CallTransferScreen {
  /** Undefined until the contact list publishes its first state. */
  readonly contacts: ContactListDataMobile | undefined;
}

const Targets = SourcedComponent<Targets, TransferTarget | ContactListEvent>()({
  displayName: 'Targets',
  initialState: (): { readonly choice?: Choice } => ({}),
  source: ({ userStates }) => userStates.userStates,
  render: ({ props: { contacts, otherCalls, ...team }, state, value = [], send, modifyState }) => {
    const hasTargetEnded = ({ target }: Choice) =>
      target.__tpe === 'TransferSession' && otherCalls.every(({ leg }) => leg.sessionId !== target.targetSessionId);
    const choice = state.choice && !hasTargetEnded(state.choice) ? state.choice : undefined;
    const choose = (name: string, target: TransferTarget) => modifyState(() => ({ choice: { name, target } }));
    const party = choice?.target.__tpe === 'TransferParty' ? choice.target.party : undefined;

    const searchText = contacts?.query.fullText;
    const colleagues = listFreeColleagues(team, value, searchText);
    const rows: readonly Row[] = [
      ...(colleagues.length > 0 ? [Labels.call.users, ...colleagues] : []),
      ...(contacts?.rows ?? []).map((row) => (typeof row === 'string' ? row : { party: row, hasAvatar: false })),
    ].map((row) => (typeof row === 'string' ? row : withSelection({ ...row, selected: false }, party)));

    return (
      <View style={Container.screen}>
        {otherCalls.length > 0 && (
          <View role="radiogroup" aria-label={Labels.call.activeCalls} style={styles.calls}>
            <ListHeader title={Labels.call.activeCalls} />
            {otherCalls.map(({ info, leg: { sessionId, tag } }) => {
              const target = { __tpe: 'TransferSession', targetSessionId: sessionId } as const;
              return (
                <FixedHeightContainer
                  key={`${sessionId} ${tag}`}
                  role="radio"
                  checked={isDeepEqual(choice?.target, target)}
                  text={getCallPartyName(info)}
                  signal={() => choose(getCallPartyName(info), target)}
                >
                  <Icon glyph={Icons.call} style={styles.call} />
                </FixedHeightContainer>
              );
            })}
          </View>
        )}
        <List
          label={Labels.navigation.selectContact}
          rows={rows}
          keyOf={keyOf}
          isHeading={isHeading}
          renderRow={(row) =>
            typeof row === 'string' ? (
              <ListHeader title={row} />
            ) : (
              <ContactUserListItem
                {...row}
                signal={(party) =>
                  choose(
                    'tpe' in row.party ? ContactSyntax.displayName(row.party) : UserInfoSyntax.fullName(row.party),
                    {
                      __tpe: 'TransferParty',
                      party,
                    },
                  )
                }
              />
            )
          }
          scrollResetKey={searchText}
          searchText={searchText}
          isOutdated={contacts?.isOutdated ?? true}
          pages={contacts?.pages ?? loadingPages}
          empty={
            searchText === undefined
              ? { text: Labels.call.noContactsOrUsersFound }
              : makeNoResultsPlaceholder(() => send({ __tpe: 'Searched' }), Labels.call.noContactsOrUsersFound)
          }
          onLoadMore={() => send({ __tpe: 'MoreWanted' })}
        />
        {(choice || rows.length > 0) && (
          <Footer style={styles.bar}>
            {/* Names the chosen target, since a new search may have removed it from the list. */}
            <Text {...(choice && { numberOfLines: 2 })} style={styles.choice}>
              {choice?.name ?? Labels.call.transferTo}
            </Text>
            <Button
              title={Labels.call.transfer}
              disabled={!choice}
              onPress={() => (choice ? send(choice.target) : Effect.void)}
            />
          </Footer>
        )}
      </View>
    );
  },
});

/** Lets the user transfer a call to another of their calls, to a colleague or to a contact. */
const CallTransferScreen = SourcedComponent<CallTransferScreen, TransferTarget | ContactListEvent>()({
  displayName: 'CallTransferScreen',
  source: getContactRowsSource,
  render: ({ props, value, send }) => <Targets {...props} contacts={value} signal={send} />,
});

/**
 * Transfers a call, then closes the transfer screen and, if two calls were joined, the call's own screen. After a
 * failure, both stay open, because the other party is on hold.
 */
const transferCall = ({ sessionId }: Route<'CallTransfer'>, session: Session, target: TransferTarget) => {
  const { calls, runtime, notices } = session;
  const isJoin = target.__tpe === 'TransferSession';
  const work = Effect.tap(
    isJoin ? calls.join(sessionId, target.targetSessionId) : calls.transfer(sessionId, target.party),
    (isTransferred) => (isTransferred ? notices.showNotice(Labels.call.transferred) : Effect.void),
  );
  const shouldClose = (route: Route) =>
    (route.__tpe === 'CallTransfer' && route.sessionId === sessionId) ||
    (isJoin && route.__tpe === 'Call' && route.leg.sessionId === sessionId);
  return Effect.flatMap(runOrNotify(session, work, Labels.notDone.transfer, 'Failed to transfer'), (isDone) =>
    isDone ? runtime.navigator.close(shouldClose) : Effect.void,
  );
};

export const callTransferScreen: ScreenDefinition<'CallTransfer'> = {
  prepare: (_, session) => prepareContactList(session, 'transferList'),
  screen: connectScreen(
    CallTransferScreen,
    ({ sessionId }, { userAuxTeam, addressBook, calling }, currentUserId) => ({
      list: 'transferList' as const,
      addressBookId: addressBook.addressBookId,
      currentUserId,
      users: userAuxTeam.users,
      localAvatarIds: userAuxTeam.downloadedAvatars,
      offHookUserIds: userAuxTeam.mobileOffHook,
      otherCalls: CallingStateSyntax.shownCalls(calling).filter(({ leg }) => leg.sessionId !== sessionId),
    }),
    (route, session) => (event) =>
      event.__tpe === 'TransferSession' || event.__tpe === 'TransferParty'
        ? transferCall(route, session, event)
        : onContactListEvent(session, 'transferList', event),
  ),
  header: makeContactListHeader('transferList'),
  openMode: 'InPlace',
  cleanUp: (_, { runtime, state }) =>
    state.now().navigationState.some(({ __tpe }) => __tpe === 'CallTransfer')
      ? Effect.void
      : runtime.addressBook.resetTransferList,
};

const styles = StyleSheet.create({
  calls: { margin: Dimensions.space16 },
  call: { marginRight: Dimensions.space16, color: Colors.green, fontSize: FontSize.size24 },
  // With a large font, the button does not fit beside the text and wraps below it.
  bar: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', justifyContent: 'flex-end' },
  choice: { flexGrow: 1, flexShrink: 1, flexBasis: 120, color: Colors.grayBlack, fontSize: FontSize.size15 },
});
