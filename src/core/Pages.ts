import type { RequestFailure } from './RequestFailure';

/** How much there is of a list that comes in pages. */
export type Pages =
  /** The next page can be asked for. */
  | { readonly __tpe: 'More' }
  | { readonly __tpe: 'Loading' }
  /** The last page is there. */
  | { readonly __tpe: 'Complete' }
  /** The next page did not come. It can be asked for again. */
  | { readonly __tpe: 'Failed'; readonly failure: RequestFailure };

export const more: Pages = { __tpe: 'More' };
export const loading: Pages = { __tpe: 'Loading' };
export const complete: Pages = { __tpe: 'Complete' };
export const failed = (failure: RequestFailure): Pages => ({ __tpe: 'Failed', failure });

/** A page that is not full is the last one. */
export const afterPage = (page: readonly unknown[], size: number): Pages => (page.length === size ? more : complete);

/** Whether a request for the next page makes sense now. */
export const canLoad = ({ __tpe }: Pages): boolean => __tpe === 'More' || __tpe === 'Failed';
