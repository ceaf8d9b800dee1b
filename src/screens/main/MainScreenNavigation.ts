import { type NavigationState as HostState, type NavigationContainerRef, StackActions } from '@react-navigation/native';
import type { RefObject } from 'react';
import { Keyboard } from 'react-native';
import { Effect, Result } from '../../effect';
import { exitApp } from '../../platform/BackButton';
import { isAndroid } from '../../platform/Platform';
import type { MainScreenNavigation, NavigationCommand } from '../../services/navigation/Navigator';
import { haveSameContent, matchesRoute, type NavigationState, type Route } from '../../services/navigation/Route';
import * as MainScreenStateSyntax from '../../session/MainScreenStateSyntax';
import type { Session } from '../../session/Session';
import { runOrNotify } from '../../ui/components/runOrNotify';
import { Labels } from '../../ui/labels/Labels';
import type { DrawerControls } from '../../ui/native/overlay/Drawer';
import { noticeOptionsFor } from './routeLinks';
import { getScreenDefinition, loadScreenDefinition } from './routeTable';

type Stack = NavigationContainerRef<Record<never, never>>;
/** The parts of the main screen that navigation commands move: the navigation stack and the two drawers. */
export interface NavigationParts {
  readonly stack: RefObject<Stack | null>;
  readonly left: RefObject<DrawerControls | null>;
  readonly right: RefObject<DrawerControls | null>;
}

/** The routes on the stack, from the bottom up. The navigation library stores each route as its screen's `params`. */
export const routesOf = (stack: HostState | undefined): NavigationState =>
  stack?.routes.map(({ params }) => params as Route) ?? [];

/** Removes all screens for which `shouldClose` returns true, then opens screens for the `opened` routes on top. */
const closeAndOpenScreens = (stack: Stack, shouldClose: (route: Route) => boolean, ...opened: readonly Route[]) => {
  const host = stack.getRootState()!;
  const kept = host.routes.filter(({ params }) => !shouldClose(params as Route));
  const routes = [...kept, ...opened.map((route) => ({ name: route.__tpe, params: route }))];
  stack.resetRoot({ ...host, routes, index: routes.length - 1 } as HostState);
};

/** Creates the functions through which the navigator controls the navigation stack and the drawers. */
export const makeMainScreenNavigation = (session: Session, parts: NavigationParts): MainScreenNavigation => {
  const { stack, left, right } = parts;
  /** Runs `step` with the topmost route. Resolves with false while the navigation stack is not mounted. */
  const withTopmostRoute = (step: (stack: Stack, shown: Route) => Effect.Effect<boolean>) =>
    Effect.suspend(() => {
      const shown = routesOf(stack.current?.getRootState()).at(-1);
      return stack.current && shown ? step(stack.current, shown) : Effect.succeed(false);
    });
  /** Closes the keyboard and both drawers, so that they do not cover the next screen. */
  const closeOverlays = Effect.suspend(() => {
    Keyboard.dismiss();
    return Effect.andThen(right.current?.close ?? Effect.void, left.current?.close ?? Effect.void);
  });

  /** Loads the code of a screen. Resolves with false, after notifying the user, if that fails. */
  const loadScreen = ({ __tpe }: Route) =>
    runOrNotify(session, loadScreenDefinition(__tpe), Labels.notDone.screen, 'Failed to load a screen');
  const openScreen = (
    requestedRoute: Route,
    { showImmediately = false, replaces }: { showImmediately?: boolean; replaces?: (shown: Route) => boolean },
  ) =>
    Effect.gen(function* () {
      if (!(yield* loadScreen(requestedRoute))) return false;
      const route = getScreenDefinition(requestedRoute.__tpe).redirect?.(requestedRoute, session) ?? requestedRoute;
      if (!(yield* loadScreen(route))) return false;
      const name = route.__tpe;
      const definition = getScreenDefinition(name);
      yield* closeOverlays;
      // Lets a closing drawer return the focus to the current screen before the next screen covers it.
      yield* Effect.yieldNow;
      const prepared = definition.prepare?.(route, session) ?? Effect.void;
      if (showImmediately) yield* session.run(prepared, 'Failed to prepare a screen', name);
      else if (Result.isFailure(yield* Effect.result(prepared))) return false;

      return yield* withTopmostRoute((current, shown) =>
        Effect.sync(() => {
          if (replaces && !replaces(shown)) return false;
          if (haveSameContent(shown, route)) return true; // already open, for example after a double press
          const inPlace = replaces !== undefined || (definition.openMode === 'InPlace' && shown.__tpe === name);
          if (inPlace) current.dispatch(StackActions.replace(name, route));
          else if (definition.openMode === 'Once')
            current.dispatch({ type: 'NAVIGATE', payload: { name, params: route, pop: true } });
          else if (definition.openMode === 'Anew') closeAndOpenScreens(current, matchesRoute(route), route);
          else current.dispatch(StackActions.push(name, route));
          return true;
        }),
      );
    });

  const backIf = (predicate: (shown: Route) => boolean) =>
    withTopmostRoute((current, shown) => {
      if (!predicate(shown)) return Effect.succeed(false);
      const leave = current.canGoBack() ? Effect.sync(() => current.goBack()) : isAndroid ? exitApp : Effect.void;
      return Effect.as(Effect.andThen(leave, closeOverlays), true); // goes back first, while `shown` is still on top
    });

  const closeScreens = (predicate: (route: Route) => boolean) =>
    withTopmostRoute((current) =>
      Effect.sync(() => {
        const isOpen = routesOf(current.getRootState()).some(predicate);
        if (isOpen) closeAndOpenScreens(current, predicate);
        return isOpen;
      }),
    );

  const keepFormReachable = (route: Route) =>
    Effect.gen(function* () {
      const routes = routesOf(stack.current?.getRootState());
      const noticeOptions = noticeOptionsFor(session, [route]);
      if (routes.length === 0 || !noticeOptions) return undefined;
      if (!routes.some(matchesRoute(route))) {
        yield* session.state.update((main) => MainScreenStateSyntax.addFailedForm(main, route, noticeOptions.title));
      }
      return { failedForm: route, ...noticeOptions };
    });

  const execute = (command: NavigationCommand): Effect.Effect<boolean> => {
    switch (command.__tpe) {
      case 'Push':
        return openScreen(command.route, command);
      case 'Replace':
        return openScreen(command.route, { replaces: command.predicate });
      case 'PopOrExit':
        return backIf(() => true);
      case 'PopScreenIf':
        return backIf(command.predicate);
      case 'Close':
        return closeScreens(command.predicate);
    }
  };

  return {
    execute,
    keepFormReachable,
    openDrawer: (drawer) => Effect.suspend(() => parts[drawer].current?.open ?? Effect.void),
  };
};
