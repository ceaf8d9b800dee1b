import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { mount } from '../../../test/mount';
import { Effect } from '../../effect';
import { remove, writeBlob } from '../../platform/Files.web';
import { StoredImage } from './StoredImage';

test('a stored picture is shown, and the common one in place of a missing one', async () => {
  const picture = new Blob(['<svg xmlns="http://www.w3.org/2000/svg"/>'], { type: 'image/svg+xml' });
  await Effect.runPromise(writeBlob('/documents/avatars/ann.png', picture));
  const show = (path: string) => mount(<StoredImage aria-label="Ann" path={path} style={{ width: 30, height: 30 }} />);
  const source = () => page.getByRole('img').element().getAttribute('src');
  show('/documents/avatars/ann.png');
  await expect.poll(source).toMatch(/^data:image\/svg/);
  show('/documents/avatars/bob.png');
  await expect.poll(source).toContain('placeholder');
  await Effect.runPromise(remove('/documents/avatars/ann.png'));
});
