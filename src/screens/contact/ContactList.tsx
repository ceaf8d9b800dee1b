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
  /** Whether pressing a contact calls them. */
  readonly dials?: boolean;
  readonly onPress: Signal<Contact>;
  readonly signal: Signal<ContactListEvent>;
}

/** A contact, or the initial that is the heading of the contacts below it. */
type Row = ContactListItem | string;

const isInitial = (row: Row) => typeof row === 'string';
const keyOf = (row: Row) => (typeof row === 'string' ? row : row.contact.id);

/** Runs `act` whenever the screen becomes visible, and on each reconnect while it is visible. */
const useShownAgain = (act: () => Action) => {
  const shown = useContext(Shown);
  const connectionId = useSessionState((state) => state.connectionId);
  const latest = useLatest(act);
  // biome-ignore lint/correctness/useExhaustiveDependencies: runs again on each new connection
  useEffect(() => {
    if (shown) run(latest.current(), 'Failed to refresh the contacts');
  }, [shown, connectionId, latest]);
};

/** A list of contacts, grouped by initial. */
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
