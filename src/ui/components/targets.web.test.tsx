import { ScrollView } from 'react-native';
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { Components } from '../../../gallery/Components';
import { Inputs } from '../../../gallery/Inputs';
import { SessionComponents } from '../../../gallery/SessionComponents';
import { mount } from '../../../test/mount';
import { Effect } from '../../effect';
import { Dimensions } from '../style/Dimensions';

test('everything that can be pressed is large enough for a finger, except links within text', async () => {
  const say = () => Effect.void;
  mount(
    <ScrollView>
      <Components say={say} />
      <Inputs say={say} />
      <SessionComponents say={say} />
    </ScrollView>,
  );
  await expect.element(page.getByRole('textbox').first()).toBeVisible();
  const pressable = [
    ...document.querySelectorAll('button, a, input, textarea, [role=checkbox], [role=radio], [role=link]'),
  ];
  expect(pressable.length).toBeGreaterThan(50);
  const small = pressable.filter((element) => {
    const { width, height } = element.getBoundingClientRect();
    const isShown = width > 0 && getComputedStyle(element).display !== 'inline';
    return isShown && Math.min(width, height) < Dimensions.minTouchSize;
  });
  expect(small.map((element) => element.outerHTML)).toEqual([]);
});
