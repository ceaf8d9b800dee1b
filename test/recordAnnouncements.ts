/** Collects the texts that are added to elements with `aria-live` from now on, as screen readers announce them. */
export const recordAnnouncements = (): readonly string[] => {
  const heard: string[] = [];
  const hear = ({ target, addedNodes }: MutationRecord) => {
    if ((target as Element).ariaLive) heard.push(...[...addedNodes].map(({ textContent }) => textContent ?? ''));
  };
  new MutationObserver((changes) => changes.forEach(hear)).observe(document, { childList: true, subtree: true });
  return heard;
};
