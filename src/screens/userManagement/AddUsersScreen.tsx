import { View } from 'react-native';
import { Effect } from '../../effect';
import type { Invitation, InvitationForm } from '../../session/team/InvitationForm';
import * as InvitationFormSyntax from '../../session/team/InvitationFormSyntax';
import { ContactFormRow, type ContactFormRowEvent } from '../../ui/components/ContactFormRow';
import { FormButtons } from '../../ui/components/FormButtons';
import { LeaveGuard } from '../../ui/components/LeaveGuard';
import { TitleNavBar } from '../../ui/components/TitleNavBar';
import type { Action, Self } from '../../ui/framework/component';
import { StateAndSignal, screen } from '../../ui/framework/kinds';
import type { ScreenRow } from '../../ui/framework/ScreenRow';
import { Labels } from '../../ui/labels/Labels';
import { FormScroll } from '../../ui/native/FormScroll';
import { Container } from '../../ui/style/Container';
import { forManagers } from './forManagers';
import { changeForm, sendInvitations } from './inviteUsers';
import { problemText } from './sendInvitation';

interface AddUsersScreen {
  readonly invitations: InvitationForm;
}
type AddUsersEvent =
  | { readonly __tpe: 'EmailChanged'; readonly index: number; readonly email: string }
  /** The user pressed "next" on the keyboard to enter another address. */
  | { readonly __tpe: 'NextAsked' }
  | { readonly __tpe: 'InvitationsSent' };

interface FormState {
  /** The index of the row that has the focus, or should take it. */
  readonly focus?: number;
}
type Form = Self<AddUsersScreen, AddUsersEvent, FormState, never>;

const problemOf = (invitation: Invitation) => {
  if (InvitationFormSyntax.addressOf(invitation) === '') return '';
  if (!InvitationFormSyntax.isReady(invitation)) return Labels.contact.notEmail;
  return invitation.problem ? problemText(invitation.problem) : '';
};

const onRowEvent =
  ({ send, modifyState }: Form, index: number) =>
  (event: ContactFormRowEvent): Action => {
    switch (event.__tpe) {
      case 'ItemChanged':
        return send({ __tpe: 'EmailChanged', index, email: event.changedText });
      case 'OnFocus':
        return modifyState(() => ({ focus: index }));
      case 'FocusNext':
        return Effect.andThen(
          send({ __tpe: 'NextAsked' }),
          modifyState((state, { invitations }) => (invitations[index + 1] ? { focus: index + 1 } : state)),
        );
      default:
        return Effect.void;
    }
  };

/** The form for inviting users by their e-mail addresses. */
const AddUsersScreen = StateAndSignal<AddUsersScreen, AddUsersEvent>()({
  displayName: 'AddUsersScreen',
  initialState: ({ invitations }): FormState => (InvitationFormSyntax.isChanged(invitations) ? {} : { focus: 0 }),
  render: (form) => {
    const { invitations } = form.props;
    const { email, noAddress, sendInvitations } = Labels.userManagement;
    const canSend = invitations.some(InvitationFormSyntax.isReady);
    return (
      <View style={Container.screen}>
        <LeaveGuard changed={InvitationFormSyntax.isUnsent(invitations)} />
        <FormScroll
          footer={
            <FormButtons
              problem={canSend ? undefined : noAddress}
              canSubmit={canSend}
              submit={sendInvitations}
              onSubmit={() => form.send({ __tpe: 'InvitationsSent' })}
            />
          }
        >
          {invitations.map((invitation, index) => {
            const key = `email${index}`;
            return (
              <ContactFormRow
                key={key}
                items={[{ value: invitation.email, placeholder: email, problem: problemOf(invitation) }]}
                autoCapitalize="none"
                nextOnLast
                focused={form.state.focus === index}
                signal={onRowEvent(form, index)}
              />
            );
          })}
        </FormScroll>
      </View>
    );
  },
});

export const addUsersScreen: ScreenRow<'InviteUsers'> = {
  screen: forManagers(
    screen(
      AddUsersScreen,
      (_, { invitationForm }) => ({ invitations: invitationForm }),
      (route, session) => (event) => {
        switch (event.__tpe) {
          case 'EmailChanged':
            return changeForm(session, (form) => InvitationFormSyntax.edit(form, event.index, event.email));
          case 'NextAsked':
            return changeForm(session, InvitationFormSyntax.withNext);
          case 'InvitationsSent':
            return sendInvitations(route, session);
        }
      },
    ),
  ),
  header: () => <TitleNavBar title={Labels.navigation.inviteUsers} />,
  opens: 'Anew',
  release: (_, session) => changeForm(session, InvitationFormSyntax.whatToKeep),
};
