/** The part of React Native's private interface that `reportEachFinger.ts` uses. */
declare module 'react-native/react-private-interface' {
  interface TouchEvent {
    readonly eventName: string;
    readonly nativeEvent: { readonly target: number; readonly changedTouches: readonly { readonly target: number }[] };
  }
  export const RawEventEmitter: {
    readonly addListener: (type: string, listener: (event: TouchEvent) => void) => unknown;
  };
  export const dispatchNativeEvent: (target: null, type: string, nativeEvent: object) => void;
}
