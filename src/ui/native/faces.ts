import type { Action } from '../framework/component';
import { Labels } from '../labels/Labels';
import type { ListFace } from './ListFace';

/** For what could not be read. */
export const notLoaded = (tryAgain: (() => Action) | undefined, text = Labels.list.failed): ListFace => ({
  text,
  next: tryAgain && { title: Labels.list.tryAgain, press: tryAgain },
});

/** For a search without a hit. */
export const nothingFound = (clearSearch: () => Action, text = Labels.list.nothingFound): ListFace => ({
  text,
  next: { title: Labels.list.clearSearch, press: clearSearch },
});
