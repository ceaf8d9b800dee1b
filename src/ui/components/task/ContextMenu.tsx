import { PropsAndSignal } from '../../framework/kinds';
import { Labels } from '../../labels/Labels';
import { PopupMenu } from '../../native/overlay/PopupMenu';
import { Container } from '../../style/Container';
import { Icons } from '../../style/Icons';
import { NavBarIcon, NavBarStyle } from '../navBar/MainScreenNavBar';

const labels = {
  Call: () => Labels.navigation.call,
  Edit: () => Labels.navigation.edit,
  OfferToOthers: () => Labels.navigation.offerToOthers,
  AssignToMe: () => Labels.navigation.assignToMe,
  FollowUp: () => Labels.navigation.followUp,
  Subscribe: () => Labels.navigation.subscribe,
  Unsubscribe: () => Labels.navigation.unsubscribe,
  MarkAllRead: () => Labels.messenger.markAllRead,
};
/** An action that a user can take on a task. */
export type ContextMenuOption = keyof typeof labels;

/** Options that are not available for a closed task. */
export const openTaskOnly: ReadonlySet<ContextMenuOption> = new Set<ContextMenuOption>([
  'Edit',
  'AssignToMe',
  'OfferToOthers',
  'Call',
  'Subscribe',
  'Unsubscribe',
  'MarkAllRead',
]);

export interface ContextMenu {
  readonly options: readonly ContextMenuOption[];
}
interface ContextMenuSelected {
  readonly option: ContextMenuOption;
}

/** The menu in the navigation bar of a task. */
export const ContextMenu = PropsAndSignal<ContextMenu, ContextMenuSelected>()({
  displayName: 'ContextMenu',
  render: ({ props: { options }, send }) => (
    <PopupMenu
      aria-label={Labels.iconButtons.moreOptions}
      options={options.map((option) => labels[option]())}
      onSelect={(index) => send({ option: options[index]! })}
      style={[Container.centered, NavBarStyle.iconBox]}
    >
      {(busy) => <NavBarIcon glyph={Icons.contextMenu} busy={busy} />}
    </PopupMenu>
  ),
});
