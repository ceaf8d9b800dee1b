import { useContext, useEffect, useMemo } from 'react';
import { run } from '../../core/work';
import type { Contact } from '../../messages/contact/Contact';
import { ListHeader } from '../../ui/components/ListHeader';
import { useAnswered } from '../../ui/components/useAnswered';
import type { Action, Signal } from '../../ui/framework/component';
import { Shown, useSessionState } from '../../ui/framework/useSessionState';
import { Labels } from '../../ui/labels/Labels';
import { List } from '../../ui/native/List';
import type { ListFace } from '../../ui/native/ListFace';
import { useLatest } from '../../ui/native/useLatest';
import { type ContactListDataMobile, foundNumber } from './ContactListDataMobile';
import { ContactListItem } from './ContactListItem';
import type { ContactListEvent } from './contactLists';

interface Props {
  readonly data: ContactListDataMobile;
  readonly empty: ListFace;
  /** A press calls the contact. */
  readonly dials?: boolean;
  readonly onPress: Signal<Contact>;
  readonly signal: Signal<ContactListEvent>;
}

/** A contact with the number by which it was found, or an initial. */
type Row = ContactListItem | string;

const isInitial = (row: Row) => typeof row === 'string';
const keyOf = (row: Row) => (typeof row === 'string' ? row : row.contact.id);

/** Does something each time that the screen is seen again, and on each new connection while it is seen. */
const useShownAgain = (act: () => Action) => {
  const shown = useContext(Shown);
  const connectionId = useSessionState((state) => state.connectionId);
  const latest = useLatest(act);
  // biome-ignore lint/correctness/useExhaustiveDependencies: it is done anew for each connection
  useEffect(() => {
    if (shown) run(latest.current(), 'Failed to refresh the contacts');
  }, [shown, connectionId, latest]);
};

/** Contacts under their initials. */
export const ContactList = ({
  data: { query, pages, isOutdated, rows },
  empty,
  dials = false,
  onPress,
  signal,
}: Props) => {
  const { isLate, answered, ...shown } = useAnswered(isOutdated, pages, { empty, fullText: query.fullText });
  const { fullText } = answered;
  const found = useMemo(
    () =>
      rows.map(
        (row): Row =>
          typeof row === 'string' ? row : { contact: row, foundNumber: foundNumber(fullText, row), dials },
      ),
    [rows, fullText, dials],
  );
  useShownAgain(() => signal({ __tpe: 'ShownAgain' }));
  return (
    <List
      label={Labels.navigation.addressBook}
      rows={isLate ? [] : found}
      keyOf={keyOf}
      draw={(row) =>
        typeof row === 'string' ? <ListHeader title={row} /> : <ContactListItem {...row} signal={onPress} />
      }
      isHeading={isInitial}
      recycle
      topFor={query}
      searchText={query.fullText}
      isOutdated={isOutdated}
      pages={shown.pages}
      empty={answered.empty}
      onMore={() => signal({ __tpe: 'MoreWanted' })}
    />
  );
};
