import { Effect } from '../../effect';
import { StateAndSignal } from '../framework/kinds';
import { InputBar } from './InputBar';

export interface ResizableInput {
  readonly placeholder: string;
  readonly sendLabel: string;
  /** On Android, where files can be attached. */
  readonly attachEnabled: boolean;
  /** What stands here. Its owner keeps it. */
  readonly draft: string;
  /** Also tells every change as `InitTyping`. */
  readonly sendTyping?: boolean;
}

export type ResizableInputEvent =
  | { readonly __tpe: 'DraftChanged'; readonly text: string }
  | { readonly __tpe: 'InitTyping' }
  | { readonly __tpe: 'OpenDocumentDialog' }
  /** With the text as it was typed. It is no draft any more. */
  | { readonly __tpe: 'PressedSend'; readonly text: string };

interface InputState {
  /** Stands only for a moment after a text was sent. */
  readonly keyboardType?: 'email-address';
}

/** Where colleagues write to each other. */
export const ResizableInput = StateAndSignal<ResizableInput, ResizableInputEvent>()({
  displayName: 'ResizableInput',
  initialState: (): InputState => ({}),
  render: ({ props, state, modifyState, send }) => {
    const { draft, sendTyping = false, ...bar } = props;
    const change = (text: string) =>
      Effect.andThen(send({ __tpe: 'DraftChanged', text }), sendTyping ? send({ __tpe: 'InitTyping' }) : Effect.void);
    // Another keyboard forgets the word that the phone was about to correct, and would put back into the empty input.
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
