import { PropsAndSignal } from '../../framework/kinds';
import { InputBar } from './InputBar';

export interface ResizableInputV2 {
  readonly placeholder: string;
  readonly sendLabel: string;
  readonly value?: string | undefined;
  /** Shows the button to attach a file. Only has an effect on Android. */
  readonly attachEnabled: boolean;
  /** The maximum number of characters that can be typed. */
  readonly maxLength?: number;
}

export type ResizableInputV2Event =
  /** `value` is left out if the input is empty. */
  | { readonly __tpe: 'ValueChanged'; readonly value?: string }
  | { readonly __tpe: 'Send' }
  | { readonly __tpe: 'OpenDocumentDialog' };

/** The input for replies to customers. The parent holds the text, sends it and clears the input. */
export const ResizableInputV2 = PropsAndSignal<ResizableInputV2, ResizableInputV2Event>()({
  displayName: 'ResizableInputV2',
  render: ({ props, send }) => (
    <InputBar
      {...props}
      value={props.value}
      onChange={(value) => send({ __tpe: 'ValueChanged', ...(value !== '' && { value }) })}
      onSend={() => send({ __tpe: 'Send' })}
      onAttach={() => send({ __tpe: 'OpenDocumentDialog' })}
    />
  ),
});
