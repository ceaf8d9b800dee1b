import { change, changeIn } from '../../core/change';
import { Effect } from '../../effect';
import * as ContactSyntax from '../../messages/contact/ContactSyntax';
import type { Route } from '../../services/navigation/Route';
import * as EmailStateSyntax from '../../session/EmailStateSyntax';
import type { MainScreenState } from '../../session/MainScreenState';
import type { Session } from '../../session/Session';
import * as TaskStateSyntax from '../../session/TaskStateSyntax';
import type { Action } from '../../ui/framework/component';
import { screen } from '../../ui/framework/kinds';
import type { ScreenRow } from '../../ui/framework/ScreenRow';
import { Labels } from '../../ui/labels/Labels';
import { contactListHeader } from './ContactListHeader';
import { type ContactSelectionEvent, ContactSelectionScreen } from './ContactSelectionScreen';
import { onContactListEvent, openList } from './contactLists';
import type { ContactSelectionType, SelectedContact } from './SelectedContact';

type PickerName = 'ContactSelector' | 'ContactEmailSelector';

/** The list begins anew for the next one. */
const leavePicker = ({ runtime, state }: Session) => {
  const isOpen = state
    .now()
    .navigationState.some(({ __tpe }) => __tpe === 'ContactSelector' || __tpe === 'ContactEmailSelector');
  return isOpen ? Effect.void : runtime.addressBook.resetSearchList;
};

/** A screen on which a contact is chosen, and what becomes of the choice. */
export const contactPicker = <N extends PickerName>(
  selectionType: ContactSelectionType | undefined,
  onSelected: (route: Route<N>, session: Session, selected: SelectedContact) => Action,
): ScreenRow<N> => ({
  prepare: (_, session) => openList(session, 'searchList'),
  screen: screen(
    ContactSelectionScreen,
    (_: Route<N>, { addressBook }: MainScreenState) => ({
      list: 'searchList' as const,
      addressBookId: addressBook.addressBookId,
      ...(selectionType && { selectionType }),
    }),
    (route, session) => (event: ContactSelectionEvent) =>
      event.__tpe === 'Selected' ? onSelected(route, session, event) : onContactListEvent(session, 'searchList', event),
  ),
  header: contactListHeader('searchList'),
  release: (_, session) => leavePicker(session),
});

const choose = (
  route: Route<PickerName>,
  { runtime, state }: Session,
  change: (held: MainScreenState) => MainScreenState,
) => Effect.flatMap(runtime.navigator.leave(route), (isClosed) => (isClosed ? state.update(change) : Effect.void));

export const chooseCustomer = (route: Route<'ContactSelector'>, session: Session, { contact }: SelectedContact) =>
  choose(route, session, (state) =>
    changeIn(state, 'tasks', (tasks) =>
      TaskStateSyntax.changeForm(tasks, (form) => change(form, { formCustomer: contact })),
    ),
  );

export const chooseRecipient = (
  route: Route<'ContactEmailSelector'>,
  session: Session,
  { contact, selection }: SelectedContact,
): Action => {
  if (selection?.__tpe !== 'ContactEmailSelected') {
    return session.notices.tell(Labels.contactList.noEmail(ContactSyntax.displayName(contact)));
  }
  const { email } = selection.email;
  return choose(route, session, (state) =>
    changeIn(state, 'email', (emails) =>
      EmailStateSyntax.changeComposer(emails, (composer) =>
        EmailStateSyntax.addRecipient(composer, route.destination, [contact.id, email]),
      ),
    ),
  );
};
