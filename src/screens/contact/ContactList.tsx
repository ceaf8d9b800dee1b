import { useContext, useEffect, useMemo } from 'react';
import { runInBackground } from '../../core/work';
import type { Contact } from '../../messages/contact/Contact';
import { ListHeader } from '../../ui/components/ListHeader';
import { useLastResults } from '../../ui/components/search/useLastResults';
import type { Action, Signal } from '../../ui/framework/component';
import { useSessionState, VisibleContext } from '../../ui/framework/useSessionState';
import { Labels } from '../../ui/labels/Labels';
import { List } from '../../ui/native/list/List';
import type { ListPlaceholder } from '../../ui/native/list/ListPlaceholder';
import { useLatest } from '../../ui/native/useLatest';
import { type ContactListDataMobile, findMatchingNumber } from './ContactListDataMobile';
import { ContactListItem } from './ContactListItem';
import type { ContactListEvent } from './contactLists';

interface Props {
  readonly data: ContactListDataMobile;
  readonly empty: ListPlaceholder;
  /** Whether pressing a contact calls them. */
  readonly callsOnPress?: boolean;
  readonly onPress: Signal<Contact>;
  readonly signal: Signal<ContactListEvent>;
}

/** A contact, or the heading above a group of contacts: the first letter of their sort names. */
type Row = ContactListItem | string;

const isInitial = (row: Row) => typeof row === 'string';
const keyOf = (row: Row) => (typeof row === 'string' ? row : row.contact.id);

/** Runs `action` whenever the screen becomes visible, and whenever the connection changes while it is visible. */
const useRunWhenVisible = (action: () => Action) => {
  const shown = useContext(VisibleContext);
  const connectionId = useSessionState((state) => state.connectionId);
  const latest = useLatest(action);
  // biome-ignore lint/correctness/useExhaustiveDependencies: runs again when the connection changes
  useEffect(() => {
    if (shown) runInBackground(latest.current(), 'Failed to refresh the contacts');
  }, [shown, connectionId, latest]);
};

/** A list of contacts, grouped by initial. */
export const ContactList = ({
  data: { query, pages, isOutdated, rows },
  empty,
  callsOnPress = false,
  onPress,
  signal,
}: Props) => {
  const { hidesOldRows, shownQueryData, ...shown } = useLastResults(isOutdated, pages, {
    empty,
    fullText: query.fullText,
  });
  const { fullText } = shownQueryData;
  const displayedRows = useMemo(
    () =>
      rows.map(
        (row): Row =>
          typeof row === 'string'
            ? row
            : { contact: row, foundNumber: findMatchingNumber(fullText, row), callsOnPress },
      ),
    [rows, fullText, callsOnPress],
  );
  useRunWhenVisible(() => signal({ __tpe: 'ListShown' }));
  return (
    <List
      label={Labels.navigation.addressBook}
      rows={hidesOldRows ? [] : displayedRows}
      keyOf={keyOf}
      renderRow={(row) =>
        typeof row === 'string' ? <ListHeader title={row} /> : <ContactListItem {...row} signal={onPress} />
      }
      isHeading={isInitial}
      recycleRows
      scrollResetKey={query}
      searchText={query.fullText}
      isOutdated={isOutdated}
      pages={shown.pages}
      empty={shownQueryData.empty}
      onLoadMore={() => signal({ __tpe: 'MoreWanted' })}
    />
  );
};
