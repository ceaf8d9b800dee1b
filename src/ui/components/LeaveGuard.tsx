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
import { Shown } from '../framework/useSessionState';
import { Labels } from '../labels/Labels';
import { Question } from './Question';

interface Props {
  /** Whether the form has changes that would be lost. */
  readonly changed: boolean;
  /** Discards changes that are stored outside the form, such as in a service. */
  readonly onDiscard?: () => Action;
}
type Navigation = NonNullable<ContextType<typeof NavigationContext>>;

/** Asks whether to discard the changes of a form. */
export const DiscardQuestion = (props: Question) => <Question {...props} texts={Labels.leaving} />;

/** Navigation actions by which the app itself closes a finished form: nothing can be lost, so the user is not asked. */
const byApp: ReadonlySet<string> = new Set(['REPLACE', 'RESET']);

/** A navigation that is held back until the user has answered. */
interface Leaving {
  readonly action: NavigationAction;
  /** Whether another screen covers the form. */
  readonly fromAbove: boolean;
}

const Guard = ({ changed, onDiscard, navigation }: Props & { readonly navigation: Navigation }) => {
  const onTop = useIsFocused();
  const { name, params } = useRoute();
  const [leaving, setLeaving] = useState<Leaving>();
  usePreventRemove(changed, ({ data: { action } }) =>
    byApp.has(action.type) ? navigation.dispatch(action) : setLeaving({ action, fromAbove: !onTop }),
  );
  const { navigator } = useContext(RuntimeContext);
  const answered = Effect.sync(() => setLeaving(undefined));
  const stay = Effect.gen(function* () {
    yield* answered;
    if (leaving?.fromAbove) navigation.dispatch(StackActions.popTo(name, params));
    navigator.stayed.publish();
  });
  const leave = Effect.gen(function* () {
    yield* answered;
    if (onDiscard) yield* onDiscard();
    yield* Effect.yieldNow; // lets another guard of this form, further down the stack, see that the changes are gone
    if (leaving) navigation.dispatch(leaving.action);
  });
  return (
    <Shown value={onTop || leaving?.fromAbove === true}>
      <DiscardQuestion visible={leaving !== undefined} onKeep={() => stay} onDiscard={() => leave} />
    </Shown>
  );
};

/** Belongs in every form. Asks the user before any navigation that would close the form while it has changes. */
export const LeaveGuard = (props: Props) => {
  const navigation = useContext(NavigationContext);
  return navigation ? <Guard {...props} navigation={navigation} /> : null;
};
