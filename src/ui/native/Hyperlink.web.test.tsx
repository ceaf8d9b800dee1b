import { View } from 'react-native';
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { mount } from '../../../test/mount';
import { Logger } from '../../core/Logger';
import { MarkDown } from './email/MarkDown';
import { Hyperlink } from './Hyperlink';

test('opens web and e-mail links, but not javascript: links', async () => {
  const opened: string[] = [];
  vi.spyOn(HTMLElement.prototype, 'click').mockImplementation(function (this: HTMLElement) {
    opened.push((this as HTMLAnchorElement).href);
  });
  const log = vi.fn();
  Logger.useSink({ error: log, warn: log, info: log });
  mount(
    <View>
      <Hyperlink>Ask ann@example.com, or see www.example.com/a?b=1. It is v1.2.3.</Hyperlink>
      <MarkDown>
        {'1. A **[bold](https://b.example)** &lt;link&gt;<br>below\n2. <b>[bad](javascript:alert)</b>'}
      </MarkDown>
    </View>,
  );
  await expect.element(page.getByText('A bold <link> below')).toBeVisible();
  for (const link of await page.getByRole('link').all()) await link.click();
  expect(opened).toEqual(['mailto:ann@example.com', 'http://www.example.com/a?b=1', 'https://b.example/']);
  expect(log.mock.calls.map(([message]) => message)).toEqual(['Failed to open the URL ']);
});
