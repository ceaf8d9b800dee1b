/** An invisible live region: screen readers announce all text that is added to this element. */
const region = document.createElement('div');
region.ariaLive = 'polite';
region.style.cssText = 'position: fixed; width: 1px; height: 1px; overflow: hidden; clip-path: inset(50%)';

/** Makes screen readers announce `text` as soon as they have finished their current announcement. */
export const announce = (text: string) => {
  // While a dialog is open, some screen readers ignore changes outside it.
  const container = [...document.querySelectorAll('[aria-modal="true"]')].at(-1) ?? document.body;
  if (region.parentElement !== container) container.append(region);
  const line = document.createElement('p');
  line.textContent = text;
  setTimeout(() => region.append(line), 100); // screen readers need some time to notice a new region
  setTimeout(() => line.remove(), 1_000);
};
