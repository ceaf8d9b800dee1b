import type { UserId } from '../../src/messages/shared/Ids';
import { enrol, type Verifier } from '../srp';
import { newId } from './newId';

export interface Person {
  readonly id: UserId;
  /** The e-mail address with which they sign in. */
  readonly userName: string;
  readonly firstName: string;
  readonly lastName: string;
  readonly verifier: Verifier;
}

/** Everybody in the sample company has the same one. */
export const password = 'welcome';

const person = (firstName: string, lastName: string, userName: string): Person => ({
  id: newId(),
  userName,
  firstName,
  lastName,
  verifier: enrol(userName, password),
});

export const samplePeople = () => [
  person('Ann', 'Baker', 'ann@example.com'),
  person('Petr', 'Dvořák', 'petr@example.com'),
  person('Jana', 'Malá', 'jana@example.com'),
];
