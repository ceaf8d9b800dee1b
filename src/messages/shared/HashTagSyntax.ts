import type { HashTag } from './HashTag';
import type { HashTagId } from './Ids';

export const hashTagId = (hashTag: HashTag): HashTagId => hashTag.hashTagId;
