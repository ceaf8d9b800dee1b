import { View } from 'react-native';
import { Effect } from '../../effect';
import type { CallEndPoint } from '../../messages/call/CallEndPoint';
import type { Contact } from '../../messages/contact/Contact';
import type { E164 } from '../../messages/shared/Ids';
import type { UserInfo } from '../../messages/user/UserInfo';
import * as UserInfoSyntax from '../../messages/user/UserInfoSyntax';
import type { UserStateInfo } from '../../services/userState/UserStateInfo';
import * as UserStateInfoSyntax from '../../services/userState/UserStateInfoSyntax';
import { Avatar } from '../../ui/components/Avatar';
import { FixedHeightContainer } from '../../ui/components/FixedHeightContainer';
import { StateAndSignal } from '../../ui/framework/kinds';
import { Colors } from '../../ui/style/Colors';
import { Container } from '../../ui/style/Container';
import { Icons } from '../../ui/style/Icons';
import { ContactModal } from './ContactModal';
import { ContactText } from './ContactText';

export interface ContactUserListItem {
  readonly party: Contact | UserInfo;
  readonly selected: boolean;
  /** Whether the user's avatar is stored on the device. Always false for contacts. */
  readonly hasAvatar: boolean;
  /** The user's current state, such as lunch. Missing for contacts. */
  readonly userState?: UserStateInfo;
}

const toCallEndPoint = ({ id, phoneNumbers, emails }: Contact, number = phoneNumbers[0]?.phone): CallEndPoint => {
  const user = emails.find(({ quelvan }) => quelvan)?.quelvan;
  const numberOrUser = number !== undefined ? { L: number as E164 } : user && { R: user };
  return { __tpe: 'ContactEndPoint', contactId: id, ...(numberOrUser && { numberOrUser }) };
};

/** Marks the row as selected if its contact or colleague was chosen, regardless of the phone number. */
export const withSelection = (item: ContactUserListItem, choice?: CallEndPoint): ContactUserListItem => {
  const isChosen =
    'tpe' in item.party
      ? choice?.__tpe === 'ContactEndPoint' && choice.contactId === item.party.id
      : choice?.__tpe === 'UserEndPoint' && choice.userId === item.party.id;
  return isChosen === item.selected ? item : { ...item, selected: isChosen };
};

/** A contact or colleague to whom a call can be transferred. If a contact has several numbers, asks which to call. */
export const ContactUserListItem = StateAndSignal<ContactUserListItem, CallEndPoint>()({
  displayName: 'ContactUserListItem',
  initialState: () => ({ numbersOpen: false }),
  render: ({ props: { party, selected, hasAvatar, userState }, state: { numbersOpen }, send, modifyState }) => {
    const row = { checked: selected, role: 'radio' } as const;
    if (!('tpe' in party)) {
      return (
        <FixedHeightContainer
          {...row}
          text={UserInfoSyntax.fullName(party)}
          subtitle={userState?.name}
          {...(!selected &&
            userState && {
              rightIcon: Icons.byKey(userState.iconSetId),
              rightIconColour: UserStateInfoSyntax.hasLimit(userState) ? Colors.orange : Colors.green,
            })}
          signal={() => send({ __tpe: 'UserEndPoint', userId: party.id })}
        >
          <Avatar userId={party.id} hasImage={hasAvatar} />
        </FixedHeightContainer>
      );
    }
    const setNumbersOpen = (open: boolean) => modifyState(() => ({ numbersOpen: open }));
    return (
      <>
        {numbersOpen && (
          <ContactModal
            contact={party}
            type="Number"
            signal={(event) =>
              Effect.andThen(
                setNumbersOpen(false),
                event.__tpe === 'ContactNumberSelected' ? send(toCallEndPoint(party, event.number.phone)) : Effect.void,
              )
            }
          />
        )}
        <FixedHeightContainer
          {...row}
          signal={() => (party.phoneNumbers.length > 1 ? setNumbersOpen(true) : send(toCallEndPoint(party)))}
        >
          <View style={Container.fill}>
            <ContactText contact={party} />
          </View>
        </FixedHeightContainer>
      </>
    );
  },
});
