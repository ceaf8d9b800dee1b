import { Effect } from '../../effect';
import { StateAndSignal } from '../framework/kinds';
import { InputBar } from './InputBar';

export interface ResizableInput {
  readonly placeholder: string;
  readonly sendLabel: string;
  /** Shows the button to attach a file. Only has an effect on Android. */
  readonly attachEnabled: boolean;
  /** The text of the input, which the parent holds. */
  readonly draft: string;
  /** Also sends `InitTyping` with every change, so that others can see that the user is typing. */
  readonly sendTyping?: boolean;
}

export type ResizableInputEvent =
  | { readonly __tpe: 'DraftChanged'; readonly text: string }
  | { readonly __tpe: 'InitTyping' }
  | { readonly __tpe: 'OpenDocumentDialog' }
  /** `text` is not trimmed. The parent has to clear the draft. */
  | { readonly __tpe: 'PressedSend'; readonly text: string };

interface InputState {
  /** Set for a moment when a message is sent, to cancel a pending autocorrection. */
  readonly keyboardType?: 'email-address';
}

/** The input for messages and comments to colleagues. */
export const ResizableInput = StateAndSignal<ResizableInput, ResizableInputEvent>()({
  displayName: 'ResizableInput',
  initialState: (): InputState => ({}),
  render: ({ props, state, modifyState, send }) => {
    const { draft, sendTyping = false, ...bar } = props;
    const change = (text: string) =>
      Effect.andThen(send({ __tpe: 'DraftChanged', text }), sendTyping ? send({ __tpe: 'InitTyping' }) : Effect.void);
    // Changing the keyboard type for a moment cancels a pending autocorrection. Otherwise the phone would put the
    // corrected word into the input that has just been cleared.
    const pressSend = (text: string) =>
      Effect.gen(function* () {
        yield* modifyState(() => ({ keyboardType: 'email-address' }));
        yield* modifyState(() => ({}));
        yield* send({ __tpe: 'PressedSend', text });
      });
    return (
      <InputBar
        {...bar}
        value={draft}
        keyboardType={state.keyboardType}
        onChange={change}
        onAttach={() => send({ __tpe: 'OpenDocumentDialog' })}
        onSend={pressSend}
      />
    );
  },
});
