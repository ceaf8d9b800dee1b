import type { Action } from '../framework/component';
import { Labels } from '../labels/Labels';
import { Icons } from '../style/Icons';
import { ActionBar, type ActionBarButton, type ActionBarButtonType } from './ActionBar';
import { BelowNotice } from './NoticeArea';

interface ActionButton extends Omit<Extract<ActionBarButton, { readonly label: string }>, 'type'> {
  readonly type?: ActionBarButtonType;
  readonly onPress: () => Action;
}

/** Makes the button that opens the filter of a list. `filteredBy` names the active filter, if there is one. */
export const makeFilterButton = (filteredBy: string | undefined, onPress: () => Action): ActionButton => ({
  icon: Icons.filter,
  label: filteredBy ? `${Labels.navigation.filter}: ${filteredBy}` : Labels.navigation.filter,
  hasDot: Boolean(filteredBy),
  onPress,
});

/** An `ActionBar` in which each button has its own handler. Notices are shown above the bar. */
export const ActionButtons = ({ buttons }: { readonly buttons: readonly ActionButton[] }) => (
  <BelowNotice>
    <ActionBar
      buttons={buttons.map(({ onPress: _, type = 'Press', ...button }) => ({ type, ...button }))}
      signal={({ index }) => buttons[index]!.onPress()}
    />
  </BelowNotice>
);
