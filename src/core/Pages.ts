import type { RequestFailure } from './RequestFailure';

/** The loading state of a list that is fetched page by page. */
export type Pages =
  /** The next page can be requested. */
  | { readonly __tpe: 'More' }
  | { readonly __tpe: 'Loading' }
  /** The last page has been loaded. */
  | { readonly __tpe: 'Complete' }
  /** The request for the next page failed. It can be retried. */
  | { readonly __tpe: 'Failed'; readonly failure: RequestFailure };

export const more: Pages = { __tpe: 'More' };
export const loading: Pages = { __tpe: 'Loading' };
export const complete: Pages = { __tpe: 'Complete' };
export const failed = (failure: RequestFailure): Pages => ({ __tpe: 'Failed', failure });

/** The state after a page has arrived. A page with fewer than `size` items is the last one. */
export const afterPage = (page: readonly unknown[], size: number): Pages => (page.length === size ? more : complete);

/** Whether the next page can be requested: not while a page is loading, nor after the last one. */
export const canLoad = ({ __tpe }: Pages): boolean => __tpe === 'More' || __tpe === 'Failed';
