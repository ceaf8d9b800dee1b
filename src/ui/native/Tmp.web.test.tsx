import { ScrollView } from 'react-native';
import { test } from 'vitest';
import { page } from 'vitest/browser';
import { mount } from '../../../test/mount';
import { HtmlView } from './HtmlView';
test('x', async () => {
  const wait = () => new Promise((done) => setTimeout(done, 400));
  addEventListener('message', (e) => console.log(JSON.stringify(e.data).slice(0, 100), document.querySelector('iframe')?.getBoundingClientRect().width));
  mount(<ScrollView><HtmlView html={'<p>Hello <a href="https://example.com/a?b=1&amp;c=2"><b>shop</b></a></p>'} /></ScrollView>);
  await wait();
  const mail = page.frameLocator(page.getByTitle('E-mail'));
  for (const o of [{}, { modifiers: ['Control'] }, { button: 'middle' }] as const) {
    console.log(JSON.stringify(o));
    await mail.getByText('shop').click(o as object);
    await wait();
  }
});
