import { useState } from 'react';
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { mount } from '../../../test/mount';
import { Effect } from '../../effect';
import { remove, writeBlob } from '../../platform/Files.web';
import { StoredImage } from './StoredImage';

let give: (path: string) => void;
const Ann = () => {
  const [path, setPath] = useState<string>();
  give = setPath;
  return <StoredImage aria-label="Ann" path={path} style={{ width: 30, height: 30 }} />;
};

test('shows a stored picture, or the placeholder if the file is missing', async () => {
  const picture = new Blob(['<svg xmlns="http://www.w3.org/2000/svg"/>'], { type: 'image/svg+xml' });
  await Effect.runPromise(writeBlob('/documents/avatars/ann.png', picture));
  const show = (path: string) => mount(<StoredImage aria-label="Ann" path={path} style={{ width: 30, height: 30 }} />);
  const source = () => page.getByRole('img').element().getAttribute('src');
  show('/documents/avatars/ann.png');
  await expect.poll(source).toMatch(/^data:image\/svg/);
  show('/documents/avatars/bob.png');
  await expect.poll(source).toContain('placeholder');

  // The picture replaces the placeholder directly, without an empty image in between.
  mount(<Ann />);
  await expect.poll(source).toContain('placeholder');
  const sources: (string | undefined)[] = [];
  const observer = new MutationObserver(() => sources.push(source()?.slice(0, 14)));
  observer.observe(document.body, { subtree: true, childList: true, attributes: true });
  give('/documents/avatars/ann.png');
  await expect.poll(source).toMatch(/^data:image\/svg/);
  observer.disconnect();
  expect(new Set(sources)).toEqual(new Set(['data:image/svg']));
  await Effect.runPromise(remove('/documents/avatars/ann.png'));
});
