import { Effect } from '../../effect';
import type { Self } from '../framework/component';
import { StateAndSignal } from '../framework/kinds';
import { InputBar } from './InputBar';
import { type Draft, type ReturnedText, takeBack, typeInto } from './returnedText';

export interface ResizableInput {
  readonly placeholder: string;
  readonly sendLabel: string;
  /** On Android, where files can be attached. */
  readonly attachEnabled: boolean;
  /** What was typed here before and not sent: the input begins with it. */
  readonly draft?: string | undefined;
  /** A text that could not be sent: it comes back before what has been typed since. */
  readonly returned?: ReturnedText | undefined;
  /** Also tells every change as `InitTyping`. */
  readonly sendTyping?: boolean;
}

export type ResizableInputEvent =
  /** What to keep as the draft. The returned text with this id is part of it, and needed no longer. */
  | { readonly __tpe: 'DraftChanged'; readonly text: string; readonly tookBack?: string }
  | { readonly __tpe: 'InitTyping' }
  | { readonly __tpe: 'OpenDocumentDialog' }
  /** With the text as it was typed. It is no draft any more. */
  | { readonly __tpe: 'PressedSend'; readonly text: string };

interface InputState extends Draft {
  /** Stands only for a moment after a text was sent. */
  readonly keyboardType?: 'email-address';
}

const receive = ({
  props,
  state,
  modifyStateWith,
  send,
}: Self<ResizableInput, ResizableInputEvent, InputState, never>) => {
  const { returned } = props;
  if (!returned || returned.id === state.taken) return Effect.void;
  const change = (draft: Draft) => {
    const next = takeBack(draft, returned);
    return [next, next.text] as const;
  };
  return Effect.flatMap(modifyStateWith(change), (text) =>
    send({ __tpe: 'DraftChanged', text, tookBack: returned.id }),
  );
};

/** Where colleagues write to each other. It is empty again as soon as its text is sent. */
export const ResizableInput = StateAndSignal<ResizableInput, ResizableInputEvent>()({
  displayName: 'ResizableInput',
  initialState: ({ draft = '' }): InputState => ({ text: draft }),
  onMount: receive,
  onReceiveProps: receive,
  render: ({ props, state, modifyState, modifyStateWith, send }) => {
    const { placeholder, sendLabel, attachEnabled, sendTyping = false } = props;
    const change = (typed: string) =>
      Effect.gen(function* () {
        const text = yield* modifyStateWith((draft) => {
          const next = typeInto(draft, typed);
          return [next, next.text];
        });
        yield* send({ __tpe: 'DraftChanged', text });
        if (sendTyping) yield* send({ __tpe: 'InitTyping' });
      });
    // Another keyboard forgets the word that the phone was about to correct, and would put back into the empty input.
    const pressSend = () =>
      Effect.gen(function* () {
        const text = yield* modifyStateWith((draft) => [
          { ...typeInto(draft, ''), keyboardType: 'email-address' },
          draft.text,
        ]);
        yield* modifyState(({ keyboardType: _, ...draft }) => draft);
        yield* send({ __tpe: 'PressedSend', text });
      });
    return (
      <InputBar
        value={state.text}
        keyboardType={state.keyboardType}
        placeholder={placeholder}
        sendLabel={sendLabel}
        attachEnabled={attachEnabled}
        onChange={change}
        onAttach={() => send({ __tpe: 'OpenDocumentDialog' })}
        onSend={pressSend}
      />
    );
  },
});
