import type { ComponentPropsWithRef, ComponentType } from 'react';
import type { GestureResponderEvent } from 'react-native';
import { resetBackoff } from '../../core/pause';
import { runInBackground } from '../../core/work';
import { Effect } from '../../effect';
import { isBrowser } from '../../platform/Platform';
import type { Action } from '../framework/component';
import { isStrayTap } from './touch/isStrayTap';

// biome-ignore lint/suspicious/noExplicitAny: a handler can receive any event
type Handler = (...event: any[]) => unknown;
type EventOf<P> = Extract<keyof P, `on${string}`>;

/** The properties of a view, except that the handlers of the events `K` return actions. */
type WithActionHandlers<P, K extends keyof P> = Omit<P, K> & {
  readonly [E in K]?: ((...event: Parameters<Extract<P[E], Handler>>) => Action) | undefined;
};

/** Events after which failed requests are retried early, because the user is waiting. */
const eventsThatEndPauses: ReadonlySet<string> = new Set(['onPress', 'onSubmitEditing']);

/** Wraps a view so that its event handlers can return actions. Runs the returned actions and logs their failures. */
export const withActions = <
  // biome-ignore lint/suspicious/noExplicitAny: accepts any view
  V extends ComponentType<any>,
  K extends EventOf<ComponentPropsWithRef<V>>,
>(
  View: V,
  ...events: readonly K[]
) => {
  const Host: ComponentType<object> = View;
  const Wrapped = (props: WithActionHandlers<ComponentPropsWithRef<V>, K>) => {
    const { 'aria-label': name } = props as { readonly 'aria-label'?: string };
    const handlers = events.flatMap((event) => {
      const handle = (props as Partial<Record<K, (...event: readonly unknown[]) => Action>>)[event];
      if (!handle) return [];
      const start = (...args: readonly unknown[]) => {
        if (event === 'onPress' && !isBrowser && isStrayTap(args[0] as GestureResponderEvent, name)) return;
        if (eventsThatEndPauses.has(event)) resetBackoff();
        runInBackground(
          Effect.suspend(() => handle(...args)),
          'Failed running a signaled IO due to: ',
        );
      };
      return [[event, start]];
    });
    return <Host {...props} {...Object.fromEntries(handlers)} />;
  };
  Wrapped.displayName = View.displayName ?? View.name;
  return Wrapped;
};
