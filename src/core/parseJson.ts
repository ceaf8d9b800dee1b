import { type Json, mapCodec, text } from './Codec';
import { JsonFailure } from './JsonFailure';

export const parseJson = (written: string): Json | JsonFailure => {
  try {
    return JSON.parse(written);
  } catch {
    return new JsonFailure('The text is not valid JSON');
  }
};

/** The codec of a value that is sent as a string containing its JSON. */
export const jsonText = mapCodec(text, 'JsonText', parseJson, (value) => JSON.stringify(value));
