import type { Redacted } from '../effect';

export interface Credentials {
  readonly userName: string;
  readonly password: Redacted.Redacted<string>;
}
