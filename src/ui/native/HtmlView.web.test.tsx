import { ScrollView } from 'react-native';
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { mount } from '../../../test/mount';
import { Effect } from '../../effect';
import { HtmlView } from './HtmlView';

const show = (html: string, images?: ReadonlyMap<string, string>) => {
  const links: string[] = [];
  const onLink = (url: string) => Effect.sync(() => void links.push(url));
  mount(
    <ScrollView>
      <HtmlView html={html} {...(images && { images })} onLink={onLink} />
    </ScrollView>,
  );
  return links;
};
const frame = () => document.querySelector('iframe')!;

test('a pressed link tells its address, and the e-mail stays', async () => {
  const links = show('<p>Hello <a href="https://example.com/a?b=1&amp;c=2"><b>shop</b></a></p>');
  const mail = page.frameLocator(page.getByTitle('E-mail'));
  await mail.getByText('shop').click();
  await mail.getByText('shop').click({ modifiers: ['Control'] });
  await mail.getByText('shop').click({ button: 'middle' });
  await expect.element(mail.getByText('Hello')).toBeVisible();
  expect(links.slice(0, 2)).toEqual(Array(2).fill('https://example.com/a?b=1&c=2'));
});

test('it is as tall as its content, also when that is too wide or as tall as the view', async () => {
  show('<body style="margin: 0"><div style="height: 1000px">x</div>');
  await expect.poll(() => frame().clientHeight).toBe(1015);
  show('<body style="margin: 0; padding: 0"><table width="780" height="1000"><tr><td>x</table>');
  await expect.poll(() => frame().clientHeight).toBe(515);
  show('<body style="margin: 0; height: 100%"><div style="height: 100vh">x</div>');
  await new Promise((done) => setTimeout(done, 300));
  expect(frame().clientHeight).toBeLessThan(100);
});
