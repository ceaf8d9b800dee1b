import type { ComponentPropsWithRef, ComponentType } from 'react';
import { beginAnew } from '../../core/pause';
import { run } from '../../core/work';
import { Effect } from '../../effect';
import type { Action } from '../framework/component';

// biome-ignore lint/suspicious/noExplicitAny: whatever the view tells its handlers
type Handler = (...event: any[]) => unknown;
type EventOf<P> = Extract<keyof P, `on${string}`>;

/** The properties of a view whose handlers for these events give actions. */
type Acting<P, K extends keyof P> = Omit<P, K> & {
  readonly [E in K]?: ((...event: Parameters<Extract<P[E], Handler>>) => Action) | undefined;
};

/** Whoever does this wants the service now. */
const presses: ReadonlySet<string> = new Set(['onPress', 'onSubmitEditing']);

/** A ready view whose handlers give actions: they run when the event comes, and a failure is logged. */
export const withActions = <
  // biome-ignore lint/suspicious/noExplicitAny: any view
  V extends ComponentType<any>,
  K extends EventOf<ComponentPropsWithRef<V>>,
>(
  View: V,
  ...events: readonly K[]
) => {
  const Host: ComponentType<object> = View;
  const Wrapped = (props: Acting<ComponentPropsWithRef<V>, K>) => {
    const handlers = events.flatMap((event) => {
      const handle = (props as Partial<Record<K, (...event: readonly unknown[]) => Action>>)[event];
      if (!handle) return [];
      const start = (...args: readonly unknown[]) => {
        if (presses.has(event)) beginAnew();
        run(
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
