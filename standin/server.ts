import type { IncomingHttpHeaders, IncomingMessage } from 'node:http';
import { WebSocketServer } from 'ws';
import type { UserId } from '../src/messages/shared/Ids';
import { type Company, findUserByName } from './company/company';
import { password } from './company/people';
import { makeFaults } from './faults';
import { makeSignIns, makeVerifier } from './srp';

/** A received request, without its token and cookies. Browsers may send cookies of other servers on this machine. */
export interface LoggedRequest {
  readonly method: string;
  readonly path: string;
  readonly headers: IncomingHttpHeaders;
}
const maxLoggedRequests = 1000;

const withoutSecrets = ({
  method = '',
  url = '',
  headers: { cookie: _, ...headers },
}: IncomingMessage): LoggedRequest => ({
  method,
  path: url.replace(/([?&]a=)[^&]*/, '$1'),
  headers: { ...headers, ...(headers.authorization && { authorization: headers.authorization.replace(/=.*/, '=') }) },
});

/** Finds the password verifier of a user. Creates it only at the first sign-in, because that takes a while. */
const makeVerifierLookup = (company: Company) => (userName: string) => {
  const { verifiers } = company;
  if (!verifiers.has(userName) && findUserByName(company, userName))
    verifiers.set(userName, makeVerifier(userName, password));
  return verifiers.get(userName);
};

/**
 * Creates the state of one server. Several servers can share a company, but a token is valid only on the server that
 * issued it. A server that `sendsInitialState` sends new push connections the initial state, not only their id.
 */
export const makeServer = (company: Company, sendsInitialState: boolean) => {
  const faults = makeFaults();
  const requests: LoggedRequest[] = [];
  return {
    company,
    sendsInitialState,
    signIns: makeSignIns(makeVerifierLookup(company)),
    tokens: new Map<string, UserId>(),
    sockets: new WebSocketServer({ noServer: true, handleProtocols: () => 'quelvan.main' }),
    faults,
    requests,
    /** Logs a request, and returns the fault to simulate for it, if any. */
    registerRequest: (request: IncomingMessage) => {
      const logged = withoutSecrets(request);
      requests.push(logged);
      if (requests.length > maxLoggedRequests) requests.shift();
      return faults.takeFault(logged.path);
    },
  };
};
export type Server = ReturnType<typeof makeServer>;
