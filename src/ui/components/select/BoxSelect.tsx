import { Keyboard, StyleSheet, Text, View, type ViewInstance } from 'react-native';
import { Effect } from '../../../effect';
import type { SkillInfo } from '../../../messages/config/SkillInfo';
import type { Contact } from '../../../messages/contact/Contact';
import * as ContactSyntax from '../../../messages/contact/ContactSyntax';
import type { ContactId, GatewayId, MailAccountName } from '../../../messages/shared/Ids';
import type { UserInfo } from '../../../messages/user/UserInfo';
import * as UserInfoSyntax from '../../../messages/user/UserInfoSyntax';
import type { Action } from '../../framework/component';
import { PropsAndSignal } from '../../framework/kinds';
import { Labels } from '../../labels/Labels';
import { moveFocusInto } from '../../native/accessibility/focus';
import { TouchableOpacity } from '../../native/TouchableOpacity';
import { TouchableWithoutFeedback } from '../../native/TouchableWithoutFeedback';
import { Colors } from '../../style/Colors';
import { Container } from '../../style/Container';
import { Dimensions } from '../../style/Dimensions';
import { FontSize } from '../../style/FontSize';
import { Icons } from '../../style/Icons';
import { Icon } from '../Icon';
import { SkillDot } from '../SkillDot';

export interface BoxSelect<Item> {
  readonly items: readonly Item[];
  readonly label: string;
  /** Whether an expanded box has a button to add items. An empty box always has one. */
  readonly canAdd: boolean;
  /** Shows all items. A collapsed box shows the first item and the number of others. */
  readonly expanded: boolean;
  /** Focuses the button to add items if the box is empty. */
  readonly autoFocus?: boolean;
}
export type BoxSelectEvent<Item> =
  /** The collapsed box was pressed, and the parent should expand it. */
  | { readonly __tpe: 'Focused' }
  | { readonly __tpe: 'OpenSearch' }
  | { readonly __tpe: 'RemoveSelected'; readonly item: Item };

interface BoxActions<Item> {
  readonly expand: () => Action;
  readonly search: () => Action;
  readonly remove: (item: Item) => Action;
}
/** Makes an event handler for a `BoxSelect` that runs a separate action for each kind of event. */
export const makeBoxEventHandler =
  <Item,>({ expand, search, remove }: BoxActions<Item>) =>
  (event: BoxSelectEvent<Item>): Action => {
    switch (event.__tpe) {
      case 'Focused':
        return expand();
      case 'OpenSearch':
        return search();
      case 'RemoveSelected':
        return remove(event.item);
    }
  };

interface Chip {
  readonly key: string;
  readonly text: string;
  readonly skill?: SkillInfo;
}

const focusButton = (button: ViewInstance | null) => {
  if (button) moveFocusInto(button);
};

/** Makes a form field that shows the selected items of one kind as chips. The parent holds the selection. */
export const BoxSelect = <Item,>(toChip: (item: Item) => Chip) =>
  PropsAndSignal<BoxSelect<Item>, BoxSelectEvent<Item>>()({
    displayName: 'BoxSelect',
    render: ({ props: { items, label, canAdd, expanded, autoFocus = false }, send }) => {
      const chips = items.map((item) => ({ item, ...toChip(item) }));
      const [first] = chips;
      const isCollapsed = first && !expanded;
      const { clickToAdd, moreFew, moreMany } = Labels.boxSelect;
      const hiddenCount = items.length - 1;

      const renderChipContent = ({ text, skill }: Chip) => (
        <>
          {skill && <SkillDot skill={skill} size={12} />}
          <Text numberOfLines={1} style={styles.text}>
            {text}
          </Text>
        </>
      );
      const requestExpand = Effect.andThen(
        Effect.sync(() => Keyboard.dismiss()),
        send({ __tpe: 'Focused' }),
      );

      return (
        // The collapsed box is a button. When the box expands, the button is removed, and this view takes the focus.
        <View tabIndex={-1} style={Container.noFocusOutline}>
          <TouchableWithoutFeedback
            accessible={isCollapsed === true}
            focusable={isCollapsed === true}
            onPress={() => requestExpand}
          >
            <View
              role={isCollapsed ? 'button' : 'group'}
              {...(isCollapsed ? { 'aria-expanded': false } : { 'aria-label': label })}
              style={styles.box}
            >
              <Text style={styles.label}>{label}:</Text>
              {isCollapsed ? (
                <>
                  <View style={[styles.chip, styles.half]}>{renderChipContent(first)}</View>
                  {hiddenCount > 0 && (
                    <View style={styles.chip}>
                      <Text style={styles.text}>{`+ ${hiddenCount} ${hiddenCount < 5 ? moreFew : moreMany}`}</Text>
                    </View>
                  )}
                </>
              ) : (
                chips.map(({ item, ...chip }) => (
                  <View key={chip.key} style={[styles.chip, styles.removable]}>
                    {renderChipContent(chip)}
                    <TouchableOpacity
                      aria-label={Labels.iconButtons.remove(chip.text)}
                      onPress={() => send({ __tpe: 'RemoveSelected', item })}
                      style={[Container.centered, styles.remove]}
                    >
                      <Icon glyph={Icons.close} style={styles.removeIcon} />
                    </TouchableOpacity>
                  </View>
                ))
              )}
              {(!first || (expanded && canAdd)) && (
                <TouchableOpacity
                  ref={autoFocus && !first ? focusButton : null}
                  aria-label={`${label}: ${clickToAdd}`}
                  onPress={() => send({ __tpe: 'OpenSearch' })}
                  style={[styles.add, first && styles.addMore]}
                >
                  {first ? (
                    <Icon glyph={Icons.addInline} style={styles.addIcon} />
                  ) : (
                    <Text style={styles.placeholder}>{clickToAdd}</Text>
                  )}
                </TouchableOpacity>
              )}
            </View>
          </TouchableWithoutFeedback>
        </View>
      );
    },
  });

export const UserBoxSelect = BoxSelect((user: UserInfo) => ({ key: user.id, text: UserInfoSyntax.fullName(user) }));
export const SkillBoxSelect = BoxSelect((skill: SkillInfo) => ({ key: skill.id, text: skill.label, skill }));
export const ContactBoxSelect = BoxSelect((contact: Contact) => ({
  key: contact.id,
  text: ContactSyntax.displayName(contact),
}));

/** A recipient of an e-mail. */
interface ContactWithEmail {
  readonly contactId: ContactId;
  /** Undefined if the contact is not loaded yet, or is unknown to the service. */
  readonly contact?: Contact | undefined;
  readonly email: string;
}
export const ContactEmailBoxSelect = BoxSelect(({ contactId, contact, email }: ContactWithEmail) => ({
  key: `${contactId} ${email}`,
  text: contact ? ContactSyntax.displayName(contact) : email,
}));
/** Selects the address that an e-mail is sent from. */
export const MailGatewayBoxSelect = BoxSelect(([gateway, address]: readonly [GatewayId, MailAccountName]) => ({
  key: `${gateway} ${address}`,
  text: address,
}));

const styles = StyleSheet.create({
  box: {
    minHeight: 53, // leaves room for the button to add items, which appears when the box expands
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    alignContent: 'center',
    columnGap: Dimensions.space4,
    rowGap: Dimensions.space8,
    paddingVertical: Dimensions.space4,
    borderBottomWidth: Dimensions.space1,
    borderColor: Colors.grayUltraLight,
  },
  label: { color: Colors.grayBlack, fontSize: FontSize.size14 },
  chip: {
    minHeight: 36,
    maxWidth: '100%',
    flexDirection: 'row',
    alignItems: 'center',
    gap: Dimensions.space4,
    paddingHorizontal: Dimensions.space8,
    borderColor: Colors.blue,
    borderWidth: Dimensions.space1,
    borderRadius: Dimensions.space8,
    backgroundColor: Colors.cornflower,
  },
  half: { maxWidth: '50%' },
  removable: { paddingRight: 0 },
  text: { color: Colors.white, fontSize: FontSize.size14, flexShrink: 1 },
  // The touch target is higher than the chip and extends into the space around it.
  remove: {
    width: Dimensions.minTouchSize,
    height: Dimensions.minTouchSize,
    marginLeft: -Dimensions.space8,
    marginVertical: -5,
  },
  removeIcon: { color: Colors.white, fontSize: FontSize.size14 },
  add: { minHeight: Dimensions.minTouchSize, minWidth: Dimensions.minTouchSize, justifyContent: 'center' },
  addMore: { marginLeft: 'auto', alignItems: 'flex-end' },
  addIcon: { color: Colors.grayDark, fontSize: FontSize.size20 },
  placeholder: { color: Colors.grayDark, fontSize: FontSize.size14 },
});
