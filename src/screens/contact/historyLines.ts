import type { Member } from '../../core/Codec';
import { isDeepEqual } from '../../core/isDeepEqual';
import type { ContactHistoryEntry } from '../../messages/addressbook/ContactHistoryEntry';
import type { ContactUpdate } from '../../messages/addressbook/ContactUpdate';
import type { HashTagConfig } from '../../messages/config/HashTagConfig';
import type { SkillInfo } from '../../messages/config/SkillInfo';
import type { ContactAddress } from '../../messages/contact/ContactAddress';
import type { ContactEmail } from '../../messages/contact/ContactEmail';
import type { ContactPhoneNumber } from '../../messages/contact/ContactPhoneNumber';
import type { ContactType } from '../../messages/contact/ContactType';
import * as ContactTypeSyntax from '../../messages/contact/ContactTypeSyntax';
import type { HashTag } from '../../messages/shared/HashTag';
import type { ContactId, HashTagId, SkillId } from '../../messages/shared/Ids';
import { Labels } from '../../ui/labels/Labels';

/** A line of the text that describes a change in a contact's history. */
export type HistoryLine =
  /** A title, such as "Phone added". */
  | { readonly __tpe: 'Label'; readonly text: string }
  | { readonly __tpe: 'Value'; readonly text: string }
  | { readonly __tpe: 'ContactLink'; readonly text: string; readonly contactId: ContactId }
  | { readonly __tpe: 'Skills'; readonly skills: readonly SkillInfo[] }
  | { readonly __tpe: 'HashTag'; readonly hashTag: HashTag };
type Lines = readonly HistoryLine[];

export interface HistoryContext {
  /** The contact whose history is shown. */
  readonly contactId: ContactId;
  readonly hashTagConfigs: ReadonlyMap<HashTagId, HashTagConfig>;
  readonly skills: ReadonlyMap<SkillId, SkillInfo>;
}

const makeTitleLine = (text: string): HistoryLine => ({ __tpe: 'Label', text });
const makeValueLine = (text: string): HistoryLine => ({ __tpe: 'Value', text });
const makeContactLine = ([text, contactId]: readonly [string, ContactId | undefined]): HistoryLine =>
  contactId ? { __tpe: 'ContactLink', text, contactId } : makeValueLine(text);

/** A title and its lines, or nothing if there are no lines. */
const makeSection = (title: string, lines: Lines): Lines => (lines.length > 0 ? [makeTitleLine(title), ...lines] : []);
const inBrackets = (text: string | undefined) => (text ? ` (${text})` : '');

interface Titles {
  readonly added: string;
  readonly removed: string;
  readonly updated: string;
}
const describeReplacement = (
  { added, removed, updated }: Titles,
  current: Lines | undefined,
  next: Lines | undefined,
): Lines => {
  if (!current) return next ? [makeTitleLine(added), ...next] : [];
  return next
    ? [makeTitleLine(updated), ...current, makeTitleLine(Labels.contactHistory.to), ...next]
    : [makeTitleLine(removed), ...current];
};
/** Describes the change of a phone number or e-mail address. If only its position changed, the value is shown once. */
const describeListChange = <A>(
  titles: Titles & { readonly moved: string },
  current: A | undefined,
  next: A | undefined,
  text: (one: A) => string,
) =>
  current !== undefined && isDeepEqual(current, next)
    ? [makeTitleLine(titles.moved), makeValueLine(text(current))]
    : describeReplacement(titles, current && [makeValueLine(text(current))], next && [makeValueLine(text(next))]);

const phoneText = ({ phone, tpe }: ContactPhoneNumber) => phone + inBrackets(Labels.phoneTypeName(tpe).trim());
const emailText = ({ email, tpe }: ContactEmail) => email + inBrackets(Labels.emailTypeName(tpe).trim());

/** The kind and name of a contact: "Person (female): Eva Malá, Ing. (VIP)". Undefined for a contact without a name. */
const describeName = (tpe: ContactType): Lines | undefined => {
  const { group, person, male, female } = Labels.contactHistory;
  if (!ContactTypeSyntax.isPersonOrGroup(tpe)) return undefined;
  if (tpe.__tpe === 'Group') return [makeValueLine(`${group}: ${tpe.name}${inBrackets(tpe.label)}`)];
  const { gender, firstName, lastName, salutation } = tpe;
  const name = [firstName, lastName].filter((part) => part !== undefined).join(' ');
  const title = salutation === undefined ? '' : `, ${salutation}`;
  return [
    makeValueLine(
      `${person}${inBrackets(gender && { Male: male, Female: female }[gender])}: ${name}${title}${inBrackets(tpe.label)}`,
    ),
  ];
};

const describeAddress = ({ street, city, region, zip, country }: ContactAddress): Lines =>
  [street, city, [region, zip].filter(Boolean).join(' '), country].flatMap((part) =>
    part ? [makeValueLine(part)] : [],
  );

type UpdateDescribers = {
  readonly [K in ContactUpdate['__tpe']]: (update: Member<typeof ContactUpdate, K>, context: HistoryContext) => Lines;
};
const updateDescribers: UpdateDescribers = {
  UpdateContactType: ({ current, next }) => {
    const { contactNameChangedTo, contactNameDeleted, contactNameChangedFrom } = Labels.contactHistory;
    if (!current || next.__tpe === 'AnonymousBusinessChat') return [];
    const titles = { added: contactNameChangedTo, removed: contactNameDeleted, updated: contactNameChangedFrom };
    return describeReplacement(titles, describeName(current), describeName(next));
  },
  UpdateContactPhoneNumber: ({ current, update }) => {
    const { phoneAdded, phoneRemoved, phoneUpdated, changedPhoneOrder } = Labels.contactHistory;
    const titles = { added: phoneAdded, removed: phoneRemoved, updated: phoneUpdated, moved: changedPhoneOrder };
    return describeListChange(titles, current, update, phoneText);
  },
  UpdateContactEmail: ({ current, update }) => {
    const { emailAdded, emailRemoved, emailUpdated, changedEmailOrder } = Labels.contactHistory;
    const titles = { added: emailAdded, removed: emailRemoved, updated: emailUpdated, moved: changedEmailOrder };
    return describeListChange(titles, current, update, emailText);
  },
  UpdateContactAddress: ({ current, next }) => {
    const { addressAdded, addressRemoved, addressUpdated } = Labels.contactHistory;
    const titles = { added: addressAdded, removed: addressRemoved, updated: addressUpdated };
    return describeReplacement(titles, current && describeAddress(current), next && describeAddress(next));
  },
  UpdateContactRelation: ({ addLabels, removeLabels }) => [
    ...makeSection(Labels.contactHistory.membersAdded, addLabels.map(makeContactLine)),
    ...makeSection(Labels.contactHistory.membersRemoved, removeLabels.map(makeContactLine)),
  ],
  UpdateContactSkill: ({ add, remove }, { skills }) => {
    const row = (ids: ReadonlySet<SkillId>): Lines => {
      const known = [...ids].flatMap((id) => skills.get(id) ?? []);
      return known.length > 0 ? [{ __tpe: 'Skills', skills: known }] : [];
    };
    return [
      ...makeSection(Labels.contactHistory.skillAdded, row(add)),
      ...makeSection(Labels.contactHistory.skillRemoved, row(remove)),
    ];
  },
  UpdateContactHashTag: ({ add, remove }, { hashTagConfigs }) => [
    ...makeSection(
      Labels.contactHistory.hashtagsUpdated,
      [...add.values()].map((hashTag) => ({ __tpe: 'HashTag', hashTag })),
    ),
    ...makeSection(
      Labels.contactHistory.hashtagsRemoved,
      [...remove].flatMap((id) => hashTagConfigs.get(id) ?? []).map(({ hashTag }) => makeValueLine(`#${hashTag}`)),
    ),
  ],
  UpdateContactLanguage: ({ update }) =>
    update
      ? [makeTitleLine(Labels.contactHistory.languageUpdated), makeValueLine(update)]
      : [makeTitleLine(Labels.contactHistory.languageRemoved)],
  UpdateDeactivated: ({ reason }) =>
    reason === undefined
      ? [makeTitleLine(Labels.contactHistory.contactActivated)]
      : [makeTitleLine(Labels.contactHistory.contactDeactivated), makeValueLine(reason)],
  Merge: ({ target, displayContacts, displayTarget }, { contactId }) => {
    const { contactsMergedInto, contactMergedTo } = Labels.contactHistory;
    if (target === contactId) return [makeTitleLine(contactsMergedInto), ...displayContacts.map(makeContactLine)];
    return displayTarget === undefined
      ? []
      : [makeTitleLine(contactMergedTo), makeContactLine([displayTarget, target])];
  },
  Split: ({ from, contactId: other, label: name }, { contactId }) => {
    const { contactSplitTo, contactSplitFrom } = Labels.contactHistory;
    const [title, party] = from === contactId ? [contactSplitTo, other] : [contactSplitFrom, from];
    return [makeTitleLine(title), ...(name === undefined ? [] : [makeContactLine([name, party])])];
  },
};

const describeUpdate = (update: ContactUpdate, context: HistoryContext): Lines =>
  (updateDescribers[update.__tpe] as (update: ContactUpdate, context: HistoryContext) => Lines)(update, context);

/** Describes an entry of a contact's history: a change, or that the contact was created or synchronized. */
export const historyLines = ([entryId, change]: ContactHistoryEntry, context: HistoryContext): Lines => {
  if ('R' in change) return describeUpdate(change.R, context);
  const { contactCreated, contactSynchronized } = Labels.contactHistory;
  return [makeTitleLine(change.L.id === entryId ? contactCreated : contactSynchronized)];
};
