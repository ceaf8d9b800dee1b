import { View } from 'react-native';
import { isOutdated } from '../../core/QueryPagingService';
import type { RequestFailure } from '../../core/RequestFailure';
import { map } from '../../core/SourceRef';
import { Effect } from '../../effect';
import type { HashTagConfig } from '../../messages/config/HashTagConfig';
import type { SkillInfo } from '../../messages/config/SkillInfo';
import type { AddressBookId, ContactId, HashTagId, SkillId, UserId } from '../../messages/shared/Ids';
import type { UserInfo } from '../../messages/user/UserInfo';
import {
  type ContactData,
  contactKey,
  contactTabs,
  findOpenContact,
  type SelectedTab,
} from '../../services/addressbook/ContactData';
import type { OutgoingUpload } from '../../services/files/OutgoingFiles';
import type { Route } from '../../services/navigation/Route';
import { closeUnusedContact } from '../../session/closeUnusedContact';
import { openNewEmailTo } from '../../session/email/composeEmail';
import type { Session } from '../../session/Session';
import { FileUploadProgress, type FileUploadProgressEvent } from '../../ui/components/files/FileUploadProgress';
import { IconTabBar } from '../../ui/components/IconTabBar';
import { TaskList } from '../../ui/components/task/TaskList';
import type { Action, Self } from '../../ui/framework/component';
import { connectScreen, SourcedComponent } from '../../ui/framework/kinds';
import type { ScreenDefinition } from '../../ui/framework/ScreenDefinition';
import { Labels } from '../../ui/labels/Labels';
import { Loading } from '../../ui/native/Loading';
import { ListPlaceholder } from '../../ui/native/list/ListPlaceholder';
import { makeLoadErrorPlaceholder, makeNoResultsPlaceholder } from '../../ui/native/list/placeholders';
import { TabView } from '../../ui/native/TabView';
import { Container } from '../../ui/style/Container';
import { Dimensions } from '../../ui/style/Dimensions';
import { Icons } from '../../ui/style/Icons';
import { ContactDetail, type ContactDetailEvent } from './ContactDetail';
import { type ContactFormEvent, ContactFormGuard, ContactFormV2 } from './ContactFormV2';
import { ContactHeader } from './ContactHeader';
import { ContactHistoryTab } from './ContactHistoryTab';
import { callContact } from './callContact';
import { onContactFormEvent } from './editContact';
import { NoteTab, type NoteTabEvent, onNoteTabEvent } from './NoteTab';

interface ContactDetailScreen {
  readonly contactId: ContactId;
  readonly addressBookId: AddressBookId;
  readonly currentUserId: UserId;
  readonly users: ReadonlyMap<UserId, UserInfo>;
  readonly hashTagConfigs: ReadonlyMap<HashTagId, HashTagConfig>;
  readonly skills: ReadonlyMap<SkillId, SkillInfo>;
  /** File uploads for notes on any contact, not only on this one. */
  readonly files: readonly OutgoingUpload[];
}
type ContactDetailScreenEvent =
  | ContactDetailEvent
  | Extract<FileUploadProgressEvent, { readonly __tpe: 'CancelFileUpload' }>
  | { readonly __tpe: 'TryAgain' }
  | { readonly __tpe: 'TabSelected'; readonly tab: SelectedTab }
  | { readonly __tpe: 'OfForm'; readonly event: ContactFormEvent }
  | { readonly __tpe: 'OfNotes'; readonly event: NoteTabEvent }
  | { readonly __tpe: 'HistoryWanted' }
  | { readonly __tpe: 'TasksWanted' }
  | { readonly __tpe: 'TaskSearchCleared' };

interface OpenedContact {
  readonly data: ContactData | undefined;
  /** Set if the contact could not be loaded. */
  readonly failure: RequestFailure | undefined;
}
type Screen = Self<ContactDetailScreen, ContactDetailScreenEvent, undefined, OpenedContact>;

const tabIcons: Readonly<Record<SelectedTab, Icons>> = {
  Info: Icons.info,
  Note: Icons.notes,
  History: Icons.history,
  TaskHistory: Icons.tasks,
};
const tabLabels = (): Readonly<Record<SelectedTab, string>> => ({
  Info: Labels.contact.details,
  Note: Labels.navigation.notes,
  History: Labels.iconButtons.history,
  TaskHistory: Labels.navigation.tasks,
});

const renderTab = ({ props, send }: Screen, data: ContactData, tab: SelectedTab) => {
  const { addressBookId, currentUserId, users, hashTagConfigs, skills, files } = props;
  const { contact, editState, notesData, historyData, taskHistoryData } = data;
  switch (tab) {
    case 'Info':
      return editState ? (
        <ContactFormV2 editState={editState} signal={(event) => send({ __tpe: 'OfForm', event })} />
      ) : (
        <ContactDetail contact={contact} addressBookId={addressBookId} signal={send} />
      );
    case 'Note':
      return (
        <NoteTab
          notes={notesData}
          uploads={files.filter(({ noteOn }) => noteOn && (noteOn[1] === contact.id || contact.merged.has(noteOn[1])))}
          {...{ currentUserId, users, hashTagConfigs }}
          signal={(event) => send({ __tpe: 'OfNotes', event })}
        />
      );
    case 'History':
      return (
        <ContactHistoryTab
          history={historyData}
          contactId={contact.id}
          {...{ currentUserId, users, hashTagConfigs, skills }}
          signal={({ __tpe }) => (__tpe === 'SLEndReached' ? send({ __tpe: 'HistoryWanted' }) : Effect.void)}
        />
      );
    case 'TaskHistory': {
      const { items, pages, query } = taskHistoryData;
      return (
        <TaskList
          newestLast
          withPhoneNumbers
          tasks={items}
          pages={pages}
          isOutdated={isOutdated(taskHistoryData)}
          {...{ addressBookId, currentUserId, users, skills }}
          scrollResetKey={query.fullText}
          searchText={query.fullText}
          empty={
            query.fullText === undefined
              ? { text: Labels.contact.noTasks }
              : makeNoResultsPlaceholder(() => send({ __tpe: 'TaskSearchCleared' }))
          }
          onLoadMore={() => send({ __tpe: 'TasksWanted' })}
        />
      );
    }
  }
};

/** A contact's details, notes, history and tasks, each on a tab. */
const ContactDetailScreen = SourcedComponent<ContactDetailScreen, ContactDetailScreenEvent>()({
  displayName: 'ContactDetailScreen',
  source: ({ addressBook }, { addressBookId, contactId }) =>
    map(
      addressBook.source,
      (data): OpenedContact => ({
        data: findOpenContact(data, addressBookId, contactId),
        failure: data.failures.get(contactKey(addressBookId, contactId)),
      }),
    ),
  render: (screen) => {
    const { props, value, send } = screen;
    if (value?.failure) {
      const uploads = props.files.filter(({ noteOn }) => noteOn?.[1] === props.contactId);
      return (
        <View style={Container.screen}>
          {uploads.length > 0 && (
            <FileUploadProgress
              uploads={uploads}
              showCancel
              showRemove={false}
              signal={(event) => (event.__tpe === 'CancelFileUpload' ? send(event) : Effect.void)}
            />
          )}
          <ListPlaceholder
            {...makeLoadErrorPlaceholder(value.failure, () => send({ __tpe: 'TryAgain' }), Labels.contact.gone)}
          />
        </View>
      );
    }
    const data = value?.data;
    if (!data) return <Loading />;
    const index = contactTabs.indexOf(data.selectedTab);
    const select = (selected: number) => send({ __tpe: 'TabSelected', tab: contactTabs[selected]! });
    const labels = tabLabels();
    return (
      <View style={Container.screen}>
        <ContactFormGuard editState={data.editState} signal={(event) => send({ __tpe: 'OfForm', event })} />
        <TabView
          lazy
          navigationState={{ index, routes: contactTabs }}
          onIndexChange={select}
          renderScene={(tab) => renderTab(screen, data, tab as SelectedTab)}
        >
          <IconTabBar
            tabs={[
              { icon: Icons.chat, label: Labels.taskKinds.messengerChat, disabled: true },
              ...contactTabs.map((tab) => ({ icon: tabIcons[tab], label: labels[tab] })),
            ]}
            selectedIndex={index}
            signal={select}
          />
        </TabView>
      </View>
    );
  },
});

const openContact = ({ runtime, state }: Session, { contactId }: Route<'ContactSingle'>) =>
  runtime.addressBook.openContact(state.now().addressBook.addressBookId, contactId);

export const contactDetailScreen: ScreenDefinition<'ContactSingle'> = {
  // Does not wait for the contact. Until it is loaded, the screen shows a loader, or an error if loading fails.
  prepare: (route, session) => session.run(openContact(session, route), 'Failed to open a contact'),
  screen: connectScreen(
    ContactDetailScreen,
    ({ contactId }, { addressBook, userAuxTeam, configuration, outgoingFiles }, currentUserId) => ({
      contactId,
      currentUserId,
      addressBookId: addressBook.addressBookId,
      users: userAuxTeam.users,
      hashTagConfigs: configuration.hashTags,
      skills: configuration.skills,
      files: outgoingFiles.filter(({ noteOn }) => noteOn),
    }),
    (route, session) => (event) => {
      if (event.__tpe === 'CancelFileUpload') return session.runtime.outgoingFiles.remove(event.uploadId);
      return Effect.flatMap(openContact(session, route), (service): Action => {
        const contact = service?.contact.now()?.contact;
        if (!service || !contact) return Effect.void;
        switch (event.__tpe) {
          case 'TryAgain':
            return Effect.void;
          case 'TabSelected':
            return service.contact.update((data) => data && { ...data, selectedTab: event.tab });
          case 'PhonePressed':
            return callContact(session, contact, event.number);
          case 'EmailPressed':
            return openNewEmailTo(session, contact.id, event.address);
          case 'EditPressed':
            return service.contactOps.beginEdit;
          case 'OfForm':
            return onContactFormEvent(session, route.contactId)(event.event);
          case 'OfNotes':
            return onNoteTabEvent(session, contact, service.notes, event.event);
          case 'HistoryWanted':
            return service.history.loadMore;
          case 'TasksWanted':
            return service.taskHistory.loadMore;
          case 'TaskSearchCleared':
            return Effect.andThen(service.taskHistory.setSearchText(), service.taskHistory.loadMore);
        }
      });
    },
  ),
  header: (route, session) => (
    <ContactHeader
      contactId={route.contactId}
      addressBookId={session.state.now().addressBook.addressBookId}
      signal={(event) =>
        Effect.flatMap(openContact(session, route), (service): Action => {
          if (!service) return Effect.void;
          const { notes, taskHistory, contact } = service;
          const list = contact.now()?.selectedTab === 'Note' ? notes : taskHistory;
          return event.__tpe === 'Searched'
            ? Effect.andThen(list.setSearchText(event.text), list.loadMore)
            : list.loadMore;
        })
      }
    />
  ),
  noticeTop: Dimensions.space48, // places notices below the tab bar
  cleanUp: ({ contactId }, session) => closeUnusedContact(session, contactId),
};
