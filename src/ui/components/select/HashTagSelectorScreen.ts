import type { HashTagConfig } from '../../../messages/config/HashTagConfig';
import type { HashTagId } from '../../../messages/shared/Ids';
import { SelectorScreen } from './SelectorScreen';

export const HashTagSelectorScreen = SelectorScreen<HashTagId, HashTagConfig>({
  key: ({ id }) => id,
  text: ({ hashTag }) => hashTag,
});
