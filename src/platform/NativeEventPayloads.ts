/** The payloads of native events, keyed by event name. Ids are unchecked strings. */
export interface NativeEventPayloads {
  readonly user: { readonly userId: string };
  readonly task: {
    readonly taskId: string;
    readonly commentId?: string;
    /** Task ids, keyed by notification id. */
    readonly otherTasks?: Readonly<Record<string, string>>;
    readonly messageId?: string;
    readonly workspaceId?: string;
  };
  /** `payload` is the JSON text of a `FullCallInfo`. */
  readonly call: { readonly payload: string; readonly legTag: string };
  readonly speaker: { readonly speaker: unknown };
  readonly microphone: { readonly microphone: unknown };
  readonly hangUpCall: { readonly sessionId: string; readonly legTag: string };
  readonly transfer: { readonly transferId: string };
  readonly room: { readonly roomId: string };
  readonly roomInvitation: unknown;
  readonly roomInvitationResponse: {
    readonly roomInvitationResponseId: string;
    readonly roomName: string;
    readonly response?: unknown;
  };
}
export type NativeEvent = keyof NativeEventPayloads;
