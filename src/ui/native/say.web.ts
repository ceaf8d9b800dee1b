/** Whatever is added here is said. Nobody sees it. */
const region = document.createElement('div');
region.ariaLive = 'polite';
region.style.cssText = 'position: fixed; width: 1px; height: 1px; overflow: hidden; clip-path: inset(50%)';

/** Screen readers say it after what they are saying now. */
export const say = (text: string) => {
  // While a dialog is open, some of them hear nothing from around it.
  const place = [...document.querySelectorAll('[aria-modal="true"]')].at(-1) ?? document.body;
  if (region.parentElement !== place) place.append(region);
  const line = document.createElement('p');
  line.textContent = text;
  setTimeout(() => region.append(line), 100); // once the region is known there
  setTimeout(() => line.remove(), 1_000);
};
