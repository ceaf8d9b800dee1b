import { createContext, useContext } from 'react';

/** The page of a screen refers to its title by the id, and phones say the text. */
export interface ScreenTitle {
  readonly id?: string;
  text: string;
}
export const ScreenTitle = createContext<ScreenTitle>({ text: '' });

/** Names the screen for screen readers. What shows the title takes the id. */
export const useScreenTitle = (text: string) => {
  const title = useContext(ScreenTitle);
  title.text = text;
  return title.id;
};
