/** Simulates a horizontal swipe, with one touch event per frame, like a real finger. */
export const swipe = async (from: number, to: number) => {
  // A new page becomes visible shortly before it responds to touches.
  await new Promise((resolve) => requestIdleCallback(resolve));
  const target = document.elementFromPoint(from, 300)!;
  const send = async (type: string, x: number) => {
    const touch = new Touch({ identifier: 1, target, clientX: x, clientY: 300, pageX: x, pageY: 300 });
    const touches = type === 'touchend' ? [] : [touch];
    target.dispatchEvent(new TouchEvent(type, { bubbles: true, cancelable: true, touches, changedTouches: [touch] }));
    await new Promise(requestAnimationFrame);
  };
  await send('touchstart', from);
  for (let step = 1; step <= 8; step++) await send('touchmove', from + ((to - from) * step) / 8);
  await send('touchend', to);
};
