import { map } from '../../core/SourceRef';
import { Effect } from '../../effect';
import { CounterDrawerButton, MainScreenNavBar, NavBarTitle } from '../../ui/components/MainScreenNavBar';
import { NavBarSearchV2 } from '../../ui/components/NavBarSearchV2';
import { SourcedComponent } from '../../ui/framework/kinds';
import { type ContactListEvent, listData, type ShownList } from './contactLists';

export interface ContactListHeader extends ShownList {
  readonly leading: 'back' | 'menu';
  readonly title: string;
}

/** The bar above a list of contacts, in which they are searched for. In dial mode the list has a field of its own. */
export const ContactListHeader = SourcedComponent<ContactListHeader, ContactListEvent>()({
  displayName: 'ContactListHeader',
  source: (runtime, props) =>
    map(listData(runtime, props), ({ query: { fullText, isCallable } }) => ({
      fullText,
      inDialMode: isCallable === true && props.list === 'contactList',
    })),
  render: ({ props: { leading, title }, value, send }) => (
    <MainScreenNavBar leading={leading}>
      {value?.inDialMode ? (
        <NavBarTitle>{title}</NavBarTitle>
      ) : (
        <NavBarSearchV2
          title={title}
          searchText={value?.fullText}
          signal={(event) => (event.__tpe === 'NavBarV2Changed' ? send({ ...event, __tpe: 'Searched' }) : Effect.void)}
        />
      )}
      <CounterDrawerButton />
    </MainScreenNavBar>
  ),
});
