import { Text } from 'react-native';
import type { HttpServer } from '../src/core/HttpServer';
import { Effect, Redacted } from '../src/effect';
import { parseLaunchParameters } from '../src/screens/main/launchParameters';
import { MainScreen } from '../src/screens/main/MainScreen';
import { signIn } from '../src/screens/main/signIn';
import { build } from '../src/services/MobileRuntime';
import { RuntimeContext } from '../src/ui/framework/component';
import { mount } from './mount';

/** Signs a user in, using the given servers. */
export const signInUser = async (firstName: string, ...servers: readonly HttpServer[]) => {
  const runtime = await Effect.runPromise(build);
  await Effect.runPromise(runtime.httpService.useServers(servers));
  const credentials = { userName: `${firstName}@example.com`, password: Redacted.make('welcome') };
  const user = await Effect.runPromise(signIn(runtime, credentials));
  return { runtime, user };
};
export type User = Awaited<ReturnType<typeof signInUser>>;

/** Renders the main screen for a user. When the user goes offline or logs in again, the text "Offline" replaces it. */
export const showMainScreen = ({ runtime, user }: User, launch = parseLaunchParameters({})) =>
  mount(
    <RuntimeContext value={runtime}>
      <MainScreen {...user} {...launch} signal={() => Effect.sync(() => mount(<Text>Offline</Text>))} />
    </RuntimeContext>,
  );
