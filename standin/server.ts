import type { IncomingHttpHeaders, IncomingMessage } from 'node:http';
import { WebSocketServer } from 'ws';
import type { UserId } from '../src/messages/shared/Ids';
import { type Company, personNamed } from './company/company';
import { password } from './company/people';
import { makeFaults } from './faults';
import { enrol, makeSignIns } from './srp';

/** A received request, without its token and cookies: the browser may send cookies of other servers on this machine. */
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

/** Creates the password verifier of a user at the first sign-in, because computing it takes a while. */
const makeVerifierLookup = (company: Company) => (userName: string) => {
  const { verifiers } = company;
  if (!verifiers.has(userName) && personNamed(company, userName)) verifiers.set(userName, enrol(userName, password));
  return verifiers.get(userName);
};

/**
 * Creates the state of one server. Several servers can share a company, but a token is valid only on the server that
 * issued it. A server that `greets` sends new push connections the initial state, not only their id.
 */
export const makeServer = (company: Company, greets: boolean) => {
  const faults = makeFaults();
  const requests: LoggedRequest[] = [];
  return {
    company,
    greets,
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
