import glyphs from '../../../assets/icons/glyphs.json';

declare const icon: unique symbol;
/** A character of the icon font. */
export type Icons = string & { readonly [icon]: true };

const characters = glyphs as { readonly [name in keyof typeof glyphs]: Icons };

/** The icons that a company can choose for its user states, indexed by the number that the service stores. */
const stateIcons: readonly Icons[] = [
  characters.stateDot,
  characters.stateHeadset,
  characters.stateCoffee,
  characters.stateMeal,
  characters.stateMeeting,
  characters.stateTraining,
  characters.stateDesk,
  characters.stateEmail,
  characters.stateChat,
  characters.stateHome,
  characters.stateBriefcase,
  characters.stateCar,
  characters.stateHoliday,
  characters.stateFirstAid,
  characters.stateWrench,
  characters.stateMoon,
];

export const Icons = {
  ...characters,
  /** The icon of a user state. Numbers that the app does not know get a plain icon. */
  byKey: (key: number): Icons => stateIcons[key] ?? characters.stateDot,
};
