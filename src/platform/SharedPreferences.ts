import { Effect } from '../effect';
import { attempt } from './attempt';
import * as KeyValueStore from './KeyValueStore';
import { nativeModule } from './nativeModule';

interface RNSharedPreferencesModule {
  readonly getBoolean: (key: string) => Promise<boolean | null>;
  readonly setBoolean: (key: string, value: boolean) => Promise<void>;
}
const preferences = nativeModule<RNSharedPreferencesModule>('RNSharedPreferencesModule');
const toStorageKey = (key: string) => `preference/${key}`;

/** Returns false if the preference was never set. */
export const getBoolean = (key: string): Effect.Effect<boolean, Error> =>
  preferences
    ? attempt(async () => (await preferences.getBoolean(key)) === true)
    : Effect.map(KeyValueStore.get(toStorageKey(key)), (text) => text === 'true');

export const setBoolean = (key: string, value: boolean): Effect.Effect<void, Error> =>
  preferences ? attempt(() => preferences.setBoolean(key, value)) : KeyValueStore.set(toStorageKey(key), String(value));
