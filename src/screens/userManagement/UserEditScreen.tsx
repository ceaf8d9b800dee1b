import { StyleSheet, Text, View } from 'react-native';
import { change, withEntry } from '../../core/change';
import { confirmByPush } from '../../core/confirmByPush';
import { isDeepEqual } from '../../core/isDeepEqual';
import { Logger } from '../../core/Logger';
import { Effect, Result } from '../../effect';
import type { UserId } from '../../messages/shared/Ids';
import type { UserInfo } from '../../messages/user/UserInfo';
import * as UserInfoSyntax from '../../messages/user/UserInfoSyntax';
import type { Route } from '../../services/navigation/Route';
import { matchesRoute } from '../../services/navigation/Route';
import type { Session } from '../../session/Session';
import type { EditedNames } from '../../session/team/EditedNames';
import * as UserAuxTeamStateSyntax from '../../session/team/UserAuxTeamStateSyntax';
import { ContactFormRow, type ContactFormRowEvent } from '../../ui/components/form/ContactFormRow';
import { FormButtons } from '../../ui/components/form/FormButtons';
import { LeaveGuard } from '../../ui/components/form/LeaveGuard';
import { TitleNavBar } from '../../ui/components/navBar/TitleNavBar';
import { notifyFailure, runOrNotify } from '../../ui/components/runOrNotify';
import type { Action, Self } from '../../ui/framework/component';
import { connectScreen, StateAndSignal } from '../../ui/framework/kinds';
import { cancelOpening, type ScreenDefinition } from '../../ui/framework/ScreenDefinition';
import { useSessionState } from '../../ui/framework/useSessionState';
import { Labels } from '../../ui/labels/Labels';
import { Button } from '../../ui/native/Button';
import { FormScroll } from '../../ui/native/FormScroll';
import { Colors } from '../../ui/style/Colors';
import { Container } from '../../ui/style/Container';
import { Dimensions } from '../../ui/style/Dimensions';
import { FontSize } from '../../ui/style/FontSize';
import { restrictToManagers } from './restrictToManagers';
import { type InvitedUsers, invitationProblemText, sendInvitation } from './sendInvitation';

interface UserEditScreen {
  /** Undefined if the user was removed, or while the users are still loading after a restart of the app. */
  readonly user?: UserInfo;
  /** False for invited users who have not joined yet. */
  readonly active: boolean;
  readonly typed: EditedNames;
}
type UserEditEvent =
  | { readonly __tpe: 'NamesTyped'; readonly typed: EditedNames }
  | { readonly __tpe: 'SavePressed'; readonly names: EditedNames }
  | { readonly __tpe: 'ResendInvitePressed'; readonly names: EditedNames }
  | { readonly __tpe: 'CancelInvitePressed' };

interface EditState {
  /** The profile as it was when the screen opened. The form still shows it after the user is removed. */
  readonly initialUser: UserInfo | undefined;
  /** Whether the last name has the focus. The "next" key moves the focus there from the first name. */
  readonly lastNameFocused: boolean;
  readonly savingNames?: EditedNames | undefined;
}
type Form = Self<UserEditScreen, UserEditEvent, EditState, never>;

const nothingTyped: EditedNames = {};

const onNameEvent =
  ({ props, send, modifyState }: Form, field: keyof EditedNames) =>
  (event: ContactFormRowEvent): Action => {
    switch (event.__tpe) {
      case 'ItemChanged':
        return send({ __tpe: 'NamesTyped', typed: { ...props.typed, [field]: event.changedText } });
      case 'OnFocus':
        return modifyState((edit) => ({ ...edit, lastNameFocused: field === 'lastName' }));
      case 'FocusNext':
        return modifyState((edit) => ({ ...edit, lastNameFocused: true }));
      default:
        return Effect.void;
    }
  };

const nameFields = ['firstName', 'lastName'] as const;

/** Trims the typed names, and drops empty ones. */
const trimNames = (typed: EditedNames) =>
  Object.fromEntries(
    Object.entries(typed).flatMap(([field, text]) => (text.trim() === '' ? [] : [[field, text.trim()]])),
  ) as EditedNames;

/** The form for changing a user's name, and for resending or cancelling an invitation. */
const UserEditScreen = StateAndSignal<UserEditScreen, UserEditEvent>()({
  displayName: 'UserEditScreen',
  initialState: ({ user }): EditState => ({ initialUser: user, lastNameFocused: false }),
  render: (form) => {
    const { props, state, send, modifyState } = form;
    const user = props.user ?? state.initialUser;
    if (!user) return null;
    const texts = Labels.userManagement;
    const names = trimNames(props.typed);
    const shown = { firstName: user.firstName, lastName: user.lastName, ...props.typed };
    const isMissing = shown.firstName.trim() === '' || shown.lastName.trim() === '';
    const isChanged =
      props.user !== undefined && nameFields.some((field) => shown[field].trim() !== user[field].trim());
    const setSaving = (savingNames?: EditedNames) => modifyState((edit) => ({ ...edit, savingNames }));
    const nameRow = (field: keyof EditedNames) => (
      <View key={field} style={Container.fill}>
        <ContactFormRow
          items={[
            {
              value: shown[field],
              placeholder: texts[field],
              problem: shown[field].trim() === '' ? Labels.contact.noName : '',
            },
          ]}
          autoCapitalize="words"
          nextOnLast={field === 'firstName'}
          focused={field === 'lastName' && state.lastNameFocused}
          signal={onNameEvent(form, field)}
        />
      </View>
    );
    const problem = props.user ? isMissing && Labels.contact.noName : Labels.chat.colleagueGone;
    return (
      <View style={Container.screen}>
        <LeaveGuard hasChanges={isChanged && !isDeepEqual(names, state.savingNames)} />
        <FormScroll
          contentContainerStyle={styles.content}
          footer={
            <FormButtons
              problem={problem || undefined}
              canSubmit={isChanged && !isMissing}
              submitLabel={texts.saveChanges}
              onSubmit={() => {
                const latest = trimNames(form.props.typed); // iOS may have corrected the last word since the press
                const save = Effect.andThen(setSaving(latest), send({ __tpe: 'SavePressed', names: latest }));
                return Effect.ensuring(save, setSaving());
              }}
            />
          }
        >
          <Text numberOfLines={1} style={styles.userName}>
            {user.userName}
          </Text>
          <View style={styles.row}>{nameFields.map(nameRow)}</View>
          {!props.active && (
            <View style={[styles.row, styles.buttons]}>
              <View style={styles.button}>
                <Button
                  title={texts.resendInvite}
                  color={Colors.blue}
                  onPress={() => send({ __tpe: 'ResendInvitePressed', names })}
                />
              </View>
              <View style={styles.button}>
                <Button
                  title={texts.cancelInvite}
                  color={Colors.red}
                  onPress={() => send({ __tpe: 'CancelInvitePressed' })}
                />
              </View>
            </View>
          )}
        </FormScroll>
      </View>
    );
  },
});

const UserEditNavBar = ({ userId }: Pick<Route<'UserEdit'>, 'userId'>) => {
  const user = useSessionState(({ userAuxTeam }) => UserAuxTeamStateSyntax.findProfile(userAuxTeam, userId));
  return <TitleNavBar title={user && `${Labels.navigation.edit}: ${UserInfoSyntax.fullName(user)}`} />;
};

/** The time of a user's last invitation. Undefined if there is none. */
const lastInvitedAt = (invited: InvitedUsers, userId: UserId) => invited.find(([{ id }]) => id === userId)?.[1];

const saveNames = (session: Session, userId: UserId, names: EditedNames) =>
  Effect.gen(function* () {
    const { runtime, state, notices } = session;
    const form = { __tpe: 'UserEdit', userId } as const;
    yield* notices.removeForForm(form);
    const result = yield* Effect.result(session.changeProfile(userId, (profile) => change(profile, names)));
    const isClosed = !state.now().navigationState.some(matchesRoute(form));
    if (Result.isSuccess(result)) {
      if (isClosed) yield* notices.showNotice(Labels.userManagement.isSaved);
      // The form stays open if the user has typed more in the meantime.
      return isDeepEqual(trimNames(state.now().editedNames.get(userId) ?? nothingTyped), names);
    }
    Logger.error('Failed to save the changes', result.failure);
    if (isClosed) yield* storeDraft(session, userId, names);
    const linkToForm = yield* runtime.navigator.keepFormReachable(form);
    yield* notifyFailure(session, Labels.notDone.profile, result.failure, linkToForm ?? { failedForm: form });
    return false;
  });

const resendInvite = (session: Session, userId: UserId, names: EditedNames) =>
  Effect.gen(function* () {
    const { userAuxTeam } = yield* session.state.get;
    const user = UserAuxTeamStateSyntax.findProfile(userAuxTeam, userId);
    if (!user) return false;
    const before = lastInvitedAt(userAuxTeam.invitedUsers, userId);
    const isSent = (invited: InvitedUsers) => lastInvitedAt(invited, userId) !== before;
    const problem = yield* sendInvitation(session, change(user, names), isSent);
    yield* session.notices.showNotice(
      problem ? invitationProblemText(problem) : `${Labels.userManagement.invitationsSent}: 1`,
    );
    return !problem;
  });

const cancelInvite = (session: Session, userId: UserId) =>
  runOrNotify(
    session,
    confirmByPush(
      session.runtime.routing.user.cancelInvite(userId),
      session.state.source,
      session.untilOutcomeKnown,
      ({ userAuxTeam }) => lastInvitedAt(userAuxTeam.invitedUsers, userId) === undefined,
    ),
    Labels.notDone.cancelInvite,
    'Failed to cancel invite',
  );

/** Stores the draft of a user's names. Without `names`, deletes the draft. */
const storeDraft = ({ state }: Session, userId: UserId, names?: EditedNames) =>
  state.part('editedNames').update((all) => withEntry(all, userId, names));

/** Handles an event of the form. Resolves with true if the screen should close. */
const handleEvent = (session: Session, userId: UserId, event: UserEditEvent) => {
  switch (event.__tpe) {
    case 'NamesTyped':
      return Effect.as(storeDraft(session, userId, event.typed), false);
    case 'SavePressed':
      return saveNames(session, userId, event.names);
    case 'ResendInvitePressed':
      return resendInvite(session, userId, event.names);
    case 'CancelInvitePressed':
      return cancelInvite(session, userId);
  }
};

export const userEditScreen: ScreenDefinition<'UserEdit'> = {
  prepare: ({ userId }, { state }) => {
    const { userAuxTeam, editedNames } = state.now();
    // After a restart of the app, the edited user may not be loaded yet.
    return UserAuxTeamStateSyntax.findProfile(userAuxTeam, userId) || editedNames.has(userId)
      ? Effect.void
      : cancelOpening;
  },
  screen: restrictToManagers(
    connectScreen(
      UserEditScreen,
      ({ userId }, { userAuxTeam, editedNames }) => {
        const user = UserAuxTeamStateSyntax.findProfile(userAuxTeam, userId);
        return {
          ...(user && { user }),
          active: userAuxTeam.invitedUsers.every(([{ id }]) => id !== userId),
          typed: editedNames.get(userId) ?? nothingTyped,
        };
      },
      (route, session) => (event) =>
        Effect.flatMap(handleEvent(session, route.userId, event), (done) =>
          done ? session.runtime.navigator.close(matchesRoute(route)) : Effect.void,
        ),
    ),
  ),
  header: ({ userId }) => <UserEditNavBar userId={userId} />,
  openMode: 'Anew',
  cleanUp: ({ userId }, session) => storeDraft(session, userId),
};

const styles = StyleSheet.create({
  content: { gap: Dimensions.space8 },
  userName: { color: Colors.grayBlack, fontSize: FontSize.size16 },
  row: { flexDirection: 'row', gap: Dimensions.space16 },
  // The buttons are side by side if their titles fit, otherwise one below the other.
  buttons: { flexWrap: 'wrap' },
  button: { flexGrow: 1 },
});
