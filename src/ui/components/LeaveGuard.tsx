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
  /** The form holds something that would be lost. */
  readonly changed: boolean;
  /** Also forgets what services hold of it. */
  readonly onDiscard?: () => Action;
}
type Navigation = NonNullable<ContextType<typeof NavigationContext>>;

/** For a form with changes. */
export const DiscardQuestion = (props: Question) => <Question {...props} texts={Labels.leaving} />;

/** How the app itself takes away a form that has ended. There is nothing to lose any more. */
const byApp: ReadonlySet<string> = new Set(['REPLACE', 'RESET']);

interface Leaving {
  readonly action: NavigationAction;
  /** Another screen lies on the form. */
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
    yield* Effect.yieldNow; // until nobody asks any more: the same form may lie below as well
    if (leaving) navigation.dispatch(leaving.action);
  });
  return (
    <Shown value={onTop || leaving?.fromAbove === true}>
      <DiscardQuestion visible={leaving !== undefined} onKeep={() => stay} onDiscard={() => leave} />
    </Shown>
  );
};

/** Stands in every form: whoever leaves it with changes is asked first, whichever way they go. */
export const LeaveGuard = (props: Props) => {
  const navigation = useContext(NavigationContext);
  return navigation ? <Guard {...props} navigation={navigation} /> : null;
};
