import { View } from 'react-native';
import { Effect } from '../../effect';
import type { Invitation, InvitationForm } from '../../session/team/InvitationForm';
import * as InvitationFormSyntax from '../../session/team/InvitationFormSyntax';
import { ContactFormRow, type ContactFormRowEvent } from '../../ui/components/form/ContactFormRow';
import { FormButtons } from '../../ui/components/form/FormButtons';
import { LeaveGuard } from '../../ui/components/form/LeaveGuard';
import { TitleNavBar } from '../../ui/components/navBar/TitleNavBar';
import type { Action, Self } from '../../ui/framework/component';
import { connectScreen, StateAndSignal } from '../../ui/framework/kinds';
import type { ScreenDefinition } from '../../ui/framework/ScreenDefinition';
import { Labels } from '../../ui/labels/Labels';
import { FormScroll } from '../../ui/native/FormScroll';
import { Container } from '../../ui/style/Container';
import { sendInvitations, updateInvitationForm } from './inviteUsers';
import { restrictToManagers } from './restrictToManagers';
import { invitationProblemText } from './sendInvitation';

interface AddUsersScreen {
  readonly invitations: InvitationForm;
}
type AddUsersEvent =
  | { readonly __tpe: 'EmailChanged'; readonly index: number; readonly email: string }
  /** The user pressed "next" on the keyboard to enter another address. */
  | { readonly __tpe: 'NextAsked' }
  | { readonly __tpe: 'SubmitPressed' };

interface FormState {
  /** The index of the row that has the focus, or should take it. */
  readonly focus?: number;
}
type Form = Self<AddUsersScreen, AddUsersEvent, FormState, never>;

const problemOf = (invitation: Invitation) => {
  if (InvitationFormSyntax.getAddress(invitation) === '') return '';
  if (!InvitationFormSyntax.hasValidAddress(invitation)) return Labels.contact.notEmail;
  return invitation.problem ? invitationProblemText(invitation.problem) : '';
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
    const canSend = invitations.some(InvitationFormSyntax.hasValidAddress);
    return (
      <View style={Container.screen}>
        <LeaveGuard hasChanges={InvitationFormSyntax.hasUnsentAddress(invitations)} />
        <FormScroll
          footer={
            <FormButtons
              problem={canSend ? undefined : noAddress}
              canSubmit={canSend}
              submitLabel={sendInvitations}
              onSubmit={() => form.send({ __tpe: 'SubmitPressed' })}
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

export const addUsersScreen: ScreenDefinition<'InviteUsers'> = {
  screen: restrictToManagers(
    connectScreen(
      AddUsersScreen,
      (_, { invitationForm }) => ({ invitations: invitationForm }),
      (route, session) => (event) => {
        switch (event.__tpe) {
          case 'EmailChanged':
            return updateInvitationForm(session, (form) =>
              InvitationFormSyntax.editAddress(form, event.index, event.email),
            );
          case 'NextAsked':
            return updateInvitationForm(session, InvitationFormSyntax.appendEmptyRow);
          case 'SubmitPressed':
            return sendInvitations(route, session);
        }
      },
    ),
  ),
  header: () => <TitleNavBar title={Labels.navigation.inviteUsers} />,
  openMode: 'Anew',
  cleanUp: (_, session) => updateInvitationForm(session, InvitationFormSyntax.keepPendingInvitations),
};
