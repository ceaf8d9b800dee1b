import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { mount } from '../../../test/mount';
import { Effect } from '../../effect';
import { FormButtons } from '../components/form/FormButtons';
import { FormScroll } from './FormScroll';
import { TextInput } from './typing/TextInput';

test('scrolls the buttons with the fields when a keyboard leaves little room', async () => {
  const submit = vi.fn(() => Effect.void);
  mount(
    <FormScroll footer={<FormButtons canSubmit submitLabel="Save" onSubmit={submit} />}>
      <TextInput aria-label="Name" style={{ minHeight: 48 }} />
      <TextInput aria-label="Street" style={{ minHeight: 48 }} />
    </FormScroll>,
  );
  const [name, street, save] = [
    ...['Name', 'Street'].map((label) => page.getByLabelText(label)),
    page.getByText('Save'),
  ];
  await expect.element(save!).toBeInViewport({ ratio: 1 });
  await name!.fill('typed');

  await page.viewport(844, 130);
  await expect.element(save!).not.toBeInViewport();
  await expect.element(street!).toBeInViewport({ ratio: 1 });
  await expect.element(name!).toHaveFocus();
  await expect.element(name!).toHaveValue('typed');
  await save!.click();
  expect(submit).toHaveBeenCalledOnce();
});
