import { PropsAndSignal } from '../framework/kinds';
import { InputBar } from './InputBar';

export interface ResizableInputV2 {
  readonly placeholder: string;
  readonly sendLabel: string;
  readonly value?: string | undefined;
  /** On Android, where files can be attached. */
  readonly attachEnabled: boolean;
  /** How much the owner keeps: more cannot be typed. */
  readonly maxLength?: number;
}

export type ResizableInputV2Event =
  /** An emptied input has no value. */
  | { readonly __tpe: 'ValueChanged'; readonly value?: string }
  | { readonly __tpe: 'Send' }
  | { readonly __tpe: 'OpenDocumentDialog' };

/** Where customers are answered. Its owner keeps the text, sends it and empties the input. */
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
