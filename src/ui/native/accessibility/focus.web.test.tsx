import { type ReactNode, useEffect, useRef, useState } from 'react';
import { View, type ViewInstance } from 'react-native';
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { mount } from '../../../../test/mount';
import { Effect } from '../../../effect';
import { Button } from '../Button';
import { Modal } from '../overlay/Modal';
import { moveFocusInto } from './focus';

const Page = ({ children }: { readonly children: ReactNode }) => {
  const view = useRef<ViewInstance>(null);
  useEffect(() => moveFocusInto(view.current!), []);
  return (
    <View ref={view} role="region" aria-label="Page" tabIndex={-1}>
      {children}
    </View>
  );
};
const region = page.getByRole('region', { name: 'Page' });
const button = (name: string) => page.getByRole('button', { name });

let end = () => {};
const Sender = () => {
  const [busy, setBusy] = useState(false);
  end = () => setBusy(false);
  return <Button title="Send" disabled={busy} onPress={() => Effect.sync(() => setBusy(true))} />;
};
test('returns the focus to a button that was disabled while its action was running', async () => {
  mount(
    <Page>
      <Sender />
    </Page>,
  );
  await button('Send').click();
  await expect.element(region).toHaveFocus();
  end();
  await expect.element(button('Send')).toHaveFocus();
});

const Form = () => {
  const [step, setStep] = useState<'form' | 'question' | 'gone'>('form');
  const go = (to: typeof step) => () => Effect.sync(() => setStep(to));
  if (step === 'gone') return null;
  return (
    <>
      <Button title="Cancel" onPress={go('question')} />
      <Modal visible={step === 'question'}>
        <Button title="Discard" onPress={go('gone')} />
      </Modal>
    </>
  );
};
test('focuses the screen when a dialog disappears together with the button that opened it', async () => {
  mount(
    <Page>
      <Form />
    </Page>,
  );
  await button('Cancel').click();
  await button('Discard').click();
  await expect.element(button('Discard')).not.toBeInTheDocument();
  await expect.element(region).toHaveFocus();
});
