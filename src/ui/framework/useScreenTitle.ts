import { createContext, useContext } from 'react';

/** A screen's title for screen readers. Phones announce `text`. In browsers, `id` identifies the title's element. */
export interface ScreenTitle {
  readonly id?: string;
  text: string;
}
export const ScreenTitle = createContext<ScreenTitle>({ text: '' });

/** Sets the title of the current screen for screen readers. Returns the id for the element that shows the title. */
export const useScreenTitle = (text: string) => {
  const title = useContext(ScreenTitle);
  title.text = text;
  return title.id;
};
