import type { RequestFailure } from './RequestFailure';

/** The loading state of a list that is fetched page by page. */
export type PagesState =
  /** The next page can be requested. */
  | { readonly __tpe: 'More' }
  | { readonly __tpe: 'Loading' }
  /** The last page has been loaded. */
  | { readonly __tpe: 'Complete' }
  /** The request for the next page failed. It can be retried. */
  | { readonly __tpe: 'Failed'; readonly failure: RequestFailure };

export const morePages: PagesState = { __tpe: 'More' };
export const loadingPages: PagesState = { __tpe: 'Loading' };
export const completePages: PagesState = { __tpe: 'Complete' };
export const failedPages = (failure: RequestFailure): PagesState => ({ __tpe: 'Failed', failure });

/** The state after a page has arrived. A page with fewer than `size` items is the last one. */
export const stateAfterPage = (page: readonly unknown[], size: number): PagesState =>
  page.length === size ? morePages : completePages;

/** Whether the next page can be requested: not while a page is loading, nor after the last one. */
export const canLoadPage = ({ __tpe }: PagesState): boolean => __tpe === 'More' || __tpe === 'Failed';
