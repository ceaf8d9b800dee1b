/** The search for whom to transfer a call to. */
export interface CallTransferState {
  readonly searchText?: string;
  readonly searchOpen: boolean;
}
export const initialCallTransferState: CallTransferState = { searchOpen: false };
