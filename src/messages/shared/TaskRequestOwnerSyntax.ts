import type { AddressBookId, ContactId, UserId } from './Ids';
import type { TaskRequestOwner } from './TaskRequestOwner';

export const userId = (owner: TaskRequestOwner): UserId | undefined =>
  owner.__tpe === 'UserRequestOwner' ? owner.userId : undefined;

export const contact = (owner: TaskRequestOwner): readonly [AddressBookId, ContactId] | undefined => {
  switch (owner.__tpe) {
    case 'UserRequestOwner':
      return owner.contact;
    case 'ContactRequestOwner':
      return [owner.abId, owner.contactId];
    case 'Anonymous':
      return undefined;
  }
};

export const contactId = (owner: TaskRequestOwner): ContactId | undefined => contact(owner)?.[1];
