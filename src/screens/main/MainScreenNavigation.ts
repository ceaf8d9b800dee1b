import { type NavigationState as HostState, type NavigationContainerRef, StackActions } from '@react-navigation/native';
import type { RefObject } from 'react';
import { Keyboard } from 'react-native';
import { Effect, Result } from '../../effect';
import { exitApp } from '../../platform/BackButton';
import { isAndroid } from '../../platform/Platform';
import type { MainScreenNavigation, NavigationCommand } from '../../services/navigation/Navigator';
import { type NavigationState, type Route, sameAs, showsSame } from '../../services/navigation/Route';
import * as MainScreenStateSyntax from '../../session/MainScreenStateSyntax';
import type { Session } from '../../session/Session';
import { orTell } from '../../ui/components/orTell';
import { Labels } from '../../ui/labels/Labels';
import type { DrawerControls } from '../../ui/native/Drawer';
import { loadRow, rowOf } from './routeTable';
import { wayTo } from './wayTo';

type Stack = NavigationContainerRef<Record<never, never>>;
/** The parts of the main screen that navigation commands move: the navigation stack and the two drawers. */
export interface MovingParts {
  readonly stack: RefObject<Stack | null>;
  readonly left: RefObject<DrawerControls | null>;
  readonly right: RefObject<DrawerControls | null>;
}

/** The routes on the stack, from the bottom up. The navigation library holds each as the params of its screen. */
export const routesOf = (stack: HostState | undefined): NavigationState =>
  stack?.routes.map(({ params }) => params as Route) ?? [];

/** Removes all screens for which `isOver` returns true, then opens screens for the `opened` routes on top. */
const changeStack = (stack: Stack, isOver: (route: Route) => boolean, ...opened: readonly Route[]) => {
  const host = stack.getRootState()!;
  const kept = host.routes.filter(({ params }) => !isOver(params as Route));
  const routes = [...kept, ...opened.map((route) => ({ name: route.__tpe, params: route }))];
  stack.resetRoot({ ...host, routes, index: routes.length - 1 } as HostState);
};

/** Executes the navigation commands that screens, drawers and push messages send. */
export const makeMainScreenNavigation = (session: Session, parts: MovingParts): MainScreenNavigation => {
  const { stack, left, right } = parts;
  /** Runs `step` with the topmost route. Resolves with false while the navigation stack is not mounted. */
  const withShown = (step: (stack: Stack, shown: Route) => Effect.Effect<boolean>) =>
    Effect.suspend(() => {
      const shown = routesOf(stack.current?.getRootState()).at(-1);
      return stack.current && shown ? step(stack.current, shown) : Effect.succeed(false);
    });
  /** Closes the keyboard and both drawers, so that they do not cover the next screen. */
  const uncover = Effect.suspend(() => {
    Keyboard.dismiss();
    return Effect.andThen(right.current?.close ?? Effect.void, left.current?.close ?? Effect.void);
  });

  /** Loads the code of a screen. Resolves with false, after notifying the user, if that fails. */
  const load = ({ __tpe }: Route) => orTell(session, loadRow(__tpe), Labels.notDone.screen, 'Failed to load a screen');
  const open = (
    asked: Route,
    { atOnce = false, replaces }: { atOnce?: boolean; replaces?: (shown: Route) => boolean },
  ) =>
    Effect.gen(function* () {
      if (!(yield* load(asked))) return false;
      const route = rowOf(asked.__tpe).instead?.(asked, session) ?? asked;
      if (!(yield* load(route))) return false;
      const name = route.__tpe;
      const row = rowOf(name);
      yield* uncover;
      yield* Effect.yieldNow; // a closing drawer returns the focus to the old screen, which must not be covered by then
      const prepared = row.prepare?.(route, session) ?? Effect.void;
      if (atOnce) yield* session.run(prepared, 'Failed to prepare a screen', name);
      else if (Result.isFailure(yield* Effect.result(prepared))) return false;

      return yield* withShown((current, shown) =>
        Effect.sync(() => {
          if (replaces && !replaces(shown)) return false;
          if (showsSame(shown, route)) return true; // already open, for example after a double press
          const inPlace = replaces !== undefined || (row.opens === 'InPlace' && shown.__tpe === name);
          if (inPlace) current.dispatch(StackActions.replace(name, route));
          else if (row.opens === 'Once')
            current.dispatch({ type: 'NAVIGATE', payload: { name, params: route, pop: true } });
          else if (row.opens === 'Anew') changeStack(current, sameAs(route), route);
          else current.dispatch(StackActions.push(name, route));
          return true;
        }),
      );
    });

  const backIf = (predicate: (shown: Route) => boolean) =>
    withShown((current, shown) => {
      if (!predicate(shown)) return Effect.succeed(false);
      const leave = current.canGoBack() ? Effect.sync(() => current.goBack()) : isAndroid ? exitApp : Effect.void;
      return Effect.as(Effect.andThen(leave, uncover), true); // goes back before another screen can open
    });

  const close = (predicate: (route: Route) => boolean) =>
    withShown((current) =>
      Effect.sync(() => {
        const isThere = routesOf(current.getRootState()).some(predicate);
        if (isThere) changeStack(current, predicate);
        return isThere;
      }),
    );

  const bringBack = (route: Route) =>
    Effect.gen(function* () {
      const routes = routesOf(stack.current?.getRootState());
      const way = wayTo(session, [route]);
      if (routes.length === 0 || !way) return undefined;
      if (!routes.some(sameAs(route))) {
        yield* session.state.update((main) => MainScreenStateSyntax.withUnsent(main, route, way.title));
      }
      return { about: route, ...way };
    });

  const execute = (command: NavigationCommand): Effect.Effect<boolean> => {
    switch (command.__tpe) {
      case 'Push':
        return open(command.route, command);
      case 'Replace':
        return open(command.route, { replaces: command.predicate });
      case 'PopOrExit':
        return backIf(() => true);
      case 'PopScreenIf':
        return backIf(command.predicate);
      case 'Close':
        return close(command.predicate);
    }
  };

  return {
    execute,
    bringBack,
    openDrawer: (drawer) => Effect.suspend(() => parts[drawer].current?.open ?? Effect.void),
  };
};
