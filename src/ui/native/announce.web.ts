/** An invisible live region. Screen readers announce each text that is added to it. */
const region = document.createElement('div');
region.ariaLive = 'polite';
region.style.cssText = 'position: fixed; width: 1px; height: 1px; overflow: hidden; clip-path: inset(50%)';

/** Lets screen readers announce a text, after what they are currently saying. */
export const announce = (text: string) => {
  // While a dialog is open, some screen readers ignore changes outside it.
  const container = [...document.querySelectorAll('[aria-modal="true"]')].at(-1) ?? document.body;
  if (region.parentElement !== container) container.append(region);
  const line = document.createElement('p');
  line.textContent = text;
  setTimeout(() => region.append(line), 100); // once screen readers know the region
  setTimeout(() => line.remove(), 1_000);
};
