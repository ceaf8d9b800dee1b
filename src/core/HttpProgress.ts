/** How far a request has come, as services keep it for their screens. */
export type HttpProgress<A> =
  | { readonly __tpe: 'InProgress' }
  | { readonly __tpe: 'Done'; readonly value: A }
  | { readonly __tpe: 'Failed'; readonly message: string };
