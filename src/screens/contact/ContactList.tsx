import { useContext, useEffect, useRef } from 'react';
import { run } from '../../core/work';
import type { Contact } from '../../messages/contact/Contact';
import { ListHeader } from '../../ui/components/ListHeader';
import type { Signal } from '../../ui/framework/component';
import { Shown } from '../../ui/framework/useSessionState';
import { Labels } from '../../ui/labels/Labels';
import { List } from '../../ui/native/List';
import type { ListFace } from '../../ui/native/ListFace';
import type { ContactListDataMobile, ContactRow } from './ContactListDataMobile';
import { ContactListItem } from './ContactListItem';
import type { ContactListEvent } from './contactLists';

interface Props {
  readonly data: ContactListDataMobile;
  readonly empty: ListFace;
  readonly onPress: Signal<Contact>;
  readonly signal: Signal<ContactListEvent>;
}

const isInitial = (row: ContactRow) => typeof row === 'string';
const keyOf = (row: ContactRow) => (typeof row === 'string' ? row : row.id);

/** Contacts under their initials. */
export const ContactList = ({ data: { query, pages, rows }, empty, onPress, signal }: Props) => {
  const shown = useContext(Shown);
  const wasShown = useRef(shown);
  const latest = useRef(signal);
  latest.current = signal;
  useEffect(() => {
    if (shown && !wasShown.current) run(latest.current({ __tpe: 'ShownAgain' }), 'Failed to refresh the contacts');
    wasShown.current = shown;
  }, [shown]);
  return (
    <List
      label={Labels.navigation.addressBook}
      rows={rows}
      keyOf={keyOf}
      draw={(row) =>
        typeof row === 'string' ? <ListHeader title={row} /> : <ContactListItem contact={row} signal={onPress} />
      }
      isHeading={isInitial}
      recycle
      topFor={query}
      pages={pages}
      empty={empty}
      onMore={() => signal({ __tpe: 'MoreWanted' })}
    />
  );
};
