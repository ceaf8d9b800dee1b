import { useState } from 'react';
import { Text, View } from 'react-native';
import { expect, test } from 'vitest';
import { cdp, page, userEvent } from 'vitest/browser';
import { mount } from '../../../../test/mount';
import { Effect } from '../../../effect';
import { TextInput } from './TextInput';

/** Passes the typed text back with a delay, like a screen that keeps it in the state of the session. */
const Owner = () => {
  const [text, setText] = useState('');
  const change = (typed: string) =>
    Effect.delay(
      Effect.sync(() => setText(typed)),
      '20 millis',
    );
  return (
    <View>
      <TextInput multiline aria-label="Reply" style={{ maxHeight: 60 }} value={text} onChangeText={change} />
      <Text onPress={() => setText('')}>Sent: {text}</Text>
    </View>
  );
};

test('typing is not disturbed if the parent passes the text back later', async () => {
  mount(<Owner />);
  const reply = page.getByLabelText('Reply');
  await reply.click();
  await userEvent.keyboard('Hello world{ArrowLeft>5/}dear ');
  await expect.element(reply).toHaveValue('Hello dear world');
  await page.getByText('Sent: Hello dear world').click();
  await expect.element(reply).toHaveValue('');
  await reply.fill('Bye');
  await expect.element(page.getByText('Sent: Bye')).toBeVisible();
  await expect.element(reply).toHaveValue('Bye');
});

test('accepts characters composed of several keys while the parent updates the text', async () => {
  mount(<Owner />);
  const reply = page.getByLabelText('Reply');
  await reply.click();
  for (const letter of 'čeština') {
    const [base, ...marks] = letter.normalize('NFD');
    for (const text of marks) await cdp().send('Input.imeSetComposition', { text, selectionStart: 1, selectionEnd: 1 });
    await cdp().send('Input.insertText', { text: marks.length ? letter : base! });
  }
  await expect.element(page.getByText('Sent: čeština')).toBeVisible();
  await expect.element(reply).toHaveValue('čeština');
});

test('grows a multiline input with its text up to the maximum height, and shrinks it again', async () => {
  mount(<Owner />);
  const reply = page.getByLabelText('Reply');
  const height = () => reply.element().clientHeight;
  await expect.element(reply).toBeVisible();
  const line = height();
  await reply.fill('1\n2');
  expect(height()).toBe(2 * line);
  await reply.fill('1\n2\n3\n4\n5\n6');
  expect(height()).toBe(60);
  await reply.fill('');
  expect(height()).toBe(line);
});
