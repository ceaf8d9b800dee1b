import {
  type NavigationAction,
  NavigationContext,
  StackActions,
  useIsFocused,
  usePreventRemove,
  useRoute,
} from '@react-navigation/native';
import { type ContextType, useContext, useState } from 'react';
import { Effect } from '../../effect';
import { type Action, RuntimeContext } from '../framework/component';
import { VisibleContext } from '../framework/useSessionState';
import { Labels } from '../labels/Labels';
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

/** A navigation that waits until the user has decided whether to discard the changes. */
interface HeldNavigation {
  readonly action: NavigationAction;
  /** Whether another screen covers the form. */
  readonly isFormCovered: boolean;
}

const Guard = ({ hasChanges, onDiscard, navigation }: Props & { readonly navigation: Navigation }) => {
  const isFormOnTop = useIsFocused();
  const { name, params } = useRoute();
  const [heldNavigation, setHeldNavigation] = useState<HeldNavigation>();
  usePreventRemove(hasChanges, ({ data: { action } }) =>
    appActions.has(action.type)
      ? navigation.dispatch(action)
      : setHeldNavigation({ action, isFormCovered: !isFormOnTop }),
  );
  const { navigator } = useContext(RuntimeContext);
  const closeDialog = Effect.sync(() => setHeldNavigation(undefined));
  const keepEditing = Effect.gen(function* () {
    yield* closeDialog;
    if (heldNavigation?.isFormCovered) navigation.dispatch(StackActions.popTo(name, params));
    navigator.leavingCancelled.publish();
  });
  const discardAndLeave = Effect.gen(function* () {
    yield* closeDialog;
    if (onDiscard) yield* onDiscard();
    // Without this pause, a second copy of the form in the stack could ask about the discarded changes again.
    yield* Effect.yieldNow;
    if (heldNavigation) navigation.dispatch(heldNavigation.action);
  });
  return (
    <VisibleContext value={isFormOnTop || heldNavigation?.isFormCovered === true}>
      <DiscardChangesDialog
        visible={heldNavigation !== undefined}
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
