import type { Action } from '../framework/component';
import { Labels } from '../labels/Labels';
import type { ListFace } from './ListFace';

/** For what could not be read. It is tried again with the next connection. */
export const notLoaded = (tryAgain: (() => Action) | undefined, text = Labels.list.failed): ListFace => ({
  text,
  next: tryAgain && { title: Labels.list.tryAgain, press: tryAgain },
  waits: true,
});

/** For a search without a hit. */
export const nothingFound = (clearSearch: () => Action, text = Labels.list.nothingFound): ListFace => ({
  text,
  next: { title: Labels.list.clearSearch, press: clearSearch },
});
