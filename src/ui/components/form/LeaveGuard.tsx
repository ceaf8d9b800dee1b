import {
  type NavigationAction,
  NavigationContext,
  useIsFocused,
  usePreventRemove,
  useRoute,
} from '@react-navigation/native';
import { type ContextType, useContext, useState } from 'react';
import { isDeepEqual } from '../../../core/isDeepEqual';
import { Effect } from '../../../effect';
import { type Action, RuntimeContext } from '../../framework/component';
import { VisibleContext } from '../../framework/useSessionState';
import { Labels } from '../../labels/Labels';
import { DiscardDialog } from './DiscardDialog';

interface Props {
  /** Whether the form has changes that would be lost. */
  readonly hasChanges: boolean;
  /** Discards changes that are stored outside the form, such as in a service. */
  readonly onDiscard?: () => Action;
}
type Navigation = NonNullable<ContextType<typeof NavigationContext>>;

/** Asks whether to discard the changes of a form. */
export const DiscardChangesDialog = (props: DiscardDialog) => <DiscardDialog {...props} texts={Labels.leaving} />;

/**
 * Navigation actions with which the app closes a finished form or moves an open form to the top of the stack. They lose
 * no changes, so `LeaveGuard` does not ask the user.
 */
const appActions: ReadonlySet<string> = new Set(['REPLACE', 'RESET']);

const Guard = ({ hasChanges, onDiscard, navigation }: Props & { readonly navigation: Navigation }) => {
  const isFormOnTop = useIsFocused();
  const { key } = useRoute();
  /** A navigation that waits until the user has decided whether to discard the changes. */
  const [heldAction, setHeldAction] = useState<NavigationAction>();
  usePreventRemove(hasChanges, ({ data: { action } }) => {
    const { routes, ...state } = navigation.getState();
    const index = routes.findIndex((route) => route.key === key);
    // The changes also stay if a lower screen shows the same form.
    const isOpenBelow = routes.slice(0, index).some(({ params }) => isDeepEqual(params, routes[index]!.params));
    if (appActions.has(action.type) || isOpenBelow) return navigation.dispatch(action);
    setHeldAction(action);
    if (isFormOnTop) return;
    // Closes the screens above the form, because iOS does not show the dialogs of a covered screen.
    navigation.reset({ ...state, index, routes: routes.slice(0, index + 1) });
  });
  const { navigator } = useContext(RuntimeContext);
  const closeDialog = Effect.sync(() => setHeldAction(undefined));
  const keepEditing = Effect.andThen(
    closeDialog,
    Effect.sync(() => navigator.leavingCancelled.publish()),
  );
  const discardAndLeave = Effect.gen(function* () {
    yield* closeDialog;
    if (onDiscard) yield* onDiscard();
    if (heldAction) navigation.dispatch(heldAction);
  });
  return (
    <VisibleContext value={isFormOnTop}>
      <DiscardChangesDialog
        visible={heldAction !== undefined}
        onKeep={() => keepEditing}
        onDiscard={() => discardAndLeave}
      />
    </VisibleContext>
  );
};

/** Belongs in every form. Asks the user before a navigation that would close the form and lose its changes. */
export const LeaveGuard = (props: Props) => {
  const navigation = useContext(NavigationContext);
  return navigation ? <Guard {...props} navigation={navigation} /> : null;
};
