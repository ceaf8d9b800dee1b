import { randomBytes } from 'node:crypto';
import { mapCodec, record, text } from '../../src/core/Codec';
import { JsonFailure } from '../../src/core/JsonFailure';
import { CustomerConfigId, UserId } from '../../src/messages/shared/Ids';
import { pushInvitations } from '../changes/putPerson';
import { findUserByName } from '../company/company';
import { ccId } from '../company/configuration';
import { json, makeErrorReply, noContent } from '../reply';
import { path, route } from '../route';

/** A lower-case hexadecimal number without leading zeros. Clients hash the digits, so only one spelling is valid. */
const hexadecimal = mapCodec(
  text,
  'Hexadecimal',
  (digits) => (/^(0|[1-9a-f][0-9a-f]*)$/.test(digits) ? digits : new JsonFailure('Not a hexadecimal number')),
  (digits) => digits,
);
const Begun = record('Begun', { s: text, b: text });
const SignedIn = record('SignedIn', { token: text, ccId: CustomerConfigId, userId: UserId });

export const auth = [
  route({
    method: 'POST',
    path: path`/auth/1`,
    access: 'open',
    body: record('SignIn', { userName: text, A: hexadecimal }),
    respond: ({ server, body: { userName, A } }) => {
      const begun = server.signIns.begin(userName, A);
      return begun ? json(Begun, begun) : makeErrorReply(400, 'A must not be a multiple of N');
    },
  }),
  route({
    method: 'POST',
    path: path`/auth/2`,
    access: 'open',
    body: record('Proof', { M1: text, A: hexadecimal }),
    respond: ({ company, server, body: { A, M1 } }) => {
      const userName = server.signIns.finish(A, M1);
      const person = userName && findUserByName(company, userName);
      if (!person || person.deactivated) return makeErrorReply(401, 'Wrong user name or password');
      const token = randomBytes(32).toString('base64url');
      server.tokens.set(token, person.id);
      // The first sign-in accepts a pending invitation.
      if (company.invited.delete(person.id)) pushInvitations(company);
      return json(SignedIn, { token, ccId, userId: person.id });
    },
  }),
  route({ method: 'GET', path: path`/auth/token/verify`, respond: () => noContent }),
  // The response is the same for unknown addresses, so that it does not reveal who has an account.
  route({ method: 'GET', path: path`/auth/reset/${text}`, access: 'open', respond: () => noContent }),
];
