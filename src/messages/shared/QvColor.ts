import { enumeration, type Type } from '../../core/Codec';

export const QvColor = enumeration(
  'QvColor',
  'black',
  'blue',
  'green',
  'red',
  'orange',
  'grayUltraLight',
  'grayLight',
  'gray',
  'grayDark',
  'grayUltraDark',
);
export type QvColor = Type<typeof QvColor>;
