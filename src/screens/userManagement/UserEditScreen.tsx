import { StyleSheet, Text, View } from 'react-native';
import { Effect } from '../../effect';
import type { UserInfo } from '../../messages/user/UserInfo';
import type { Route } from '../../services/navigation/Route';
import type { EditedNames } from '../../session/EditedNames';
import type { MainScreenState } from '../../session/MainScreenState';
import * as UserAuxTeamStateSyntax from '../../session/UserAuxTeamStateSyntax';
import { ContactFormRow, type ContactFormRowEvent } from '../../ui/components/ContactFormRow';
import { FormButtons } from '../../ui/components/FormButtons';
import { LeaveGuard } from '../../ui/components/LeaveGuard';
import type { Action, Self } from '../../ui/framework/component';
import { StateAndSignal } from '../../ui/framework/kinds';
import { Labels } from '../../ui/labels/Labels';
import { Button } from '../../ui/native/Button';
import { FormScroll } from '../../ui/native/FormScroll';
import { Colors } from '../../ui/style/Colors';
import { Container } from '../../ui/style/Container';
import { Dimensions } from '../../ui/style/Dimensions';
import { FontSize } from '../../ui/style/FontSize';

export interface UserEditScreen {
  /** Absent once somebody has left the company. */
  readonly user?: UserInfo;
  /** False for somebody who is only invited. */
  readonly active: boolean;
  readonly typed: EditedNames;
}
export type UserEditEvent =
  | { readonly __tpe: 'NamesTyped'; readonly typed: EditedNames }
  | { readonly __tpe: 'ChangesSaved'; readonly names: EditedNames }
  | { readonly __tpe: 'InviteResent'; readonly names: EditedNames }
  | { readonly __tpe: 'InviteCancelled' };

interface EditState {
  /** As it was when the screen opened. */
  readonly opened: UserInfo | undefined;
  /** The keyboard leads from the first name to the last one. */
  readonly lastNameFocused: boolean;
  readonly saving: boolean;
}
type Form = Self<UserEditScreen, UserEditEvent, EditState, never>;

const nothingTyped: EditedNames = {};

export const userEditProps = (
  { userId }: Route<'UserEdit'>,
  { userAuxTeam, editedNames }: MainScreenState,
): UserEditScreen => {
  const user = UserAuxTeamStateSyntax.profileOf(userAuxTeam, userId);
  return {
    ...(user && { user }),
    active: userAuxTeam.invitedUsers.every(([{ id }]) => id !== userId),
    typed: editedNames.get(userId) ?? nothingTyped,
  };
};

const onNameEvent =
  ({ props, send, modifyState }: Form, field: keyof EditedNames) =>
  (event: ContactFormRowEvent): Action => {
    switch (event.__tpe) {
      case 'ItemChanged':
        return send({ __tpe: 'NamesTyped', typed: { ...props.typed, [field]: event.changedText } });
      case 'OnFocus':
        return modifyState((held) => ({ ...held, lastNameFocused: field === 'lastName' }));
      case 'FocusNext':
        return modifyState((held) => ({ ...held, lastNameFocused: true }));
      default:
        return Effect.void;
    }
  };

const fields = ['firstName', 'lastName'] as const;

/** Without spaces around them. A name that was emptied is none. */
const namesIn = (typed: EditedNames) =>
  Object.fromEntries(
    Object.entries(typed).flatMap(([field, text]) => (text.trim() === '' ? [] : [[field, text.trim()]])),
  ) as EditedNames;

/** Changes the name of a user, or calls off an invitation. */
export const UserEditScreen = StateAndSignal<UserEditScreen, UserEditEvent>()({
  displayName: 'UserEditScreen',
  initialState: ({ user }): EditState => ({ opened: user, lastNameFocused: false, saving: false }),
  render: (form) => {
    const { props, state, send, modifyState } = form;
    const user = props.user ?? state.opened;
    if (!user) return null;
    const texts = Labels.userManagement;
    const names = namesIn(props.typed);
    const shown = { firstName: user.firstName, lastName: user.lastName, ...props.typed };
    const isMissing = shown.firstName.trim() === '' || shown.lastName.trim() === '';
    const isChanged = props.user !== undefined && fields.some((field) => shown[field].trim() !== user[field].trim());
    const setSaving = (saving: boolean) => modifyState((held) => ({ ...held, saving }));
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
        <LeaveGuard changed={isChanged && !state.saving} />
        <FormScroll
          contentContainerStyle={styles.content}
          footer={
            <FormButtons
              problem={problem || undefined}
              canSubmit={isChanged && !isMissing}
              submit={texts.saveChanges}
              onSubmit={() =>
                Effect.ensuring(
                  Effect.andThen(setSaving(true), send({ __tpe: 'ChangesSaved', names })),
                  setSaving(false),
                )
              }
            />
          }
        >
          <Text numberOfLines={1} style={styles.userName}>
            {user.userName}
          </Text>
          <View style={styles.row}>{fields.map(nameRow)}</View>
          {!props.active && (
            <View style={[styles.row, styles.buttons]}>
              <View style={styles.button}>
                <Button
                  title={texts.resendInvite}
                  color={Colors.blue}
                  onPress={() => send({ __tpe: 'InviteResent', names })}
                />
              </View>
              <View style={styles.button}>
                <Button
                  title={texts.cancelInvite}
                  color={Colors.red}
                  onPress={() => send({ __tpe: 'InviteCancelled' })}
                />
              </View>
            </View>
          )}
        </FormScroll>
      </View>
    );
  },
});

const styles = StyleSheet.create({
  content: { gap: Dimensions.space8 },
  userName: { color: Colors.grayBlack, fontSize: FontSize.size16 },
  row: { flexDirection: 'row', gap: Dimensions.space16 },
  // Side by side where their texts have room for it.
  buttons: { flexWrap: 'wrap' },
  button: { flexGrow: 1 },
});
