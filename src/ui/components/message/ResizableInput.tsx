import { Effect } from '../../../effect';
import { PropsAndSignal } from '../../framework/kinds';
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

/** The input for messages and comments to colleagues. */
export const ResizableInput = PropsAndSignal<ResizableInput, ResizableInputEvent>()({
  displayName: 'ResizableInput',
  render: ({ props, send }) => {
    const { draft, sendTyping = false, ...bar } = props;
    const change = (text: string) =>
      Effect.andThen(send({ __tpe: 'DraftChanged', text }), sendTyping ? send({ __tpe: 'InitTyping' }) : Effect.void);
    return (
      <InputBar
        {...bar}
        value={draft}
        onChange={change}
        onAttach={() => send({ __tpe: 'OpenDocumentDialog' })}
        onSend={(text) => send({ __tpe: 'PressedSend', text })}
      />
    );
  },
});
