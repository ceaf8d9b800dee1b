import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { mount } from '../../../../test/mount';
import { Effect } from '../../../effect';
import { InputBar } from './InputBar';

vi.mock('../../../platform/Platform', () => ({ isAndroid: false, isBrowser: false }));

test('sends the text as iOS corrects it when the button is pressed, and leaves the input empty', async () => {
  const sent: string[] = [];
  const ignore = () => Effect.void;
  const onSend = (text: string) => Effect.sync(() => void sent.push(text));
  const bar = { placeholder: 'Write', sendLabel: 'Send', attachEnabled: false, onChange: ignore, onAttach: ignore };
  mount(<InputBar {...bar} value="" onSend={onSend} />);
  const input = page.getByRole('textbox');
  await input.fill('teh');
  const field = input.element() as HTMLTextAreaElement;
  const button = page.getByRole('button', { name: 'Send' }).element() as HTMLElement;
  button.click();
  button.click();
  field.setRangeText('the', 0, 3);
  field.dispatchEvent(new InputEvent('input', { bubbles: true }));
  await vi.waitFor(() => expect(sent).toEqual(['the']));
  await expect.element(input).toHaveValue('');
});
