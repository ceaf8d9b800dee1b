import type { Json } from './Codec';
import { JsonFailure } from './JsonFailure';

export const parseJson = (text: string): Json | JsonFailure => {
  try {
    return JSON.parse(text);
  } catch {
    return new JsonFailure('The text is no JSON');
  }
};
