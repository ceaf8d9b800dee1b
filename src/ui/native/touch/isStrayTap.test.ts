import { expect, test } from 'vitest';
import { isStrayTap } from './isStrayTap';

test('only the second tap of a double tap is stray, if it hits another button in the same place', () => {
  const [row, call, back, previousBack] = [{}, {}, {}, {}];
  const press = (button: object, timestamp: number, pageY = 100, name?: string) =>
    isStrayTap({ currentTarget: button, nativeEvent: { pageX: 50, pageY, timestamp } }, name);
  expect(press(row, 1000)).toBe(false);
  expect(press(row, 1200), 'the same button').toBe(false);
  expect(press(call, 1350), 'another button').toBe(true);
  expect(press(call, 1500), 'a third tap').toBe(true);
  expect(press(call, 1700), 'later').toBe(false);
  expect(press(row, 1800, 150), 'elsewhere').toBe(false);
  expect(press(back, 3000, 20, 'Back')).toBe(false);
  expect(press(previousBack, 3200, 20, 'Back'), 'a button of the same name').toBe(false);
});
