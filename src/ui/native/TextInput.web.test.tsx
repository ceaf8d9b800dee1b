import { useState } from 'react';
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { mount } from '../../../test/mount';
import { Effect } from '../../effect';
import { TextInput } from './TextInput';

let setText: (text: string) => void;
/** Holds the text in a state that reaches the view later, as the screens' shared state does. */
const Owner = () => {
  const [text, set] = useState('');
  setText = set;
  const change = (typed: string) => Effect.delay(Effect.sync(() => set(typed)), '20 millis');
  return <TextInput aria-label="Reply" value={text} onChangeText={change} />;
};

test('typing is not disturbed by an owner that passes the text back later', async () => {
  mount(<Owner />);
  const reply = page.getByLabelText('Reply');
  await reply.click();
  await userEvent.keyboard('Hello world{ArrowLeft>5/}dear ');
  await expect.element(reply).toHaveValue('Hello dear world');
  setText('');
  await expect.element(reply).toHaveValue('');
  await userEvent.keyboard('Bye');
  await expect.element(reply).toHaveValue('Bye');
});
