import { attempt } from './attempt';
import { nativeModule } from './nativeModule';

interface RNUtilitiesModule {
  readonly stripNormalise: (text: string) => Promise<string>;
}
const utilities = nativeModule<RNUtilitiesModule>('RNUtilitiesModule') ?? {
  stripNormalise: async (text) => text.normalize('NFD').replace(/[\u0300-\u036f]/g, ''),
};

/** Removes accents from letters. */
export const stripNormalise = (text: string) => attempt(() => utilities.stripNormalise(text));
