import type { IncomingHttpHeaders, IncomingMessage } from 'node:http';
import { WebSocketServer } from 'ws';
import type { UserId } from '../src/messages/shared/Ids';
import { type Company, personNamed } from './company/company';
import { password } from './company/people';
import { makeFaults } from './faults';
import { enrol, makeSignIns } from './srp';

/** A request as it arrived, but for the token's text and the cookies, which may belong to anything on this machine. */
export interface LoggedRequest {
  readonly method: string;
  readonly path: string;
  readonly headers: IncomingHttpHeaders;
}
const keptRequests = 1000;

const withoutSecrets = ({
  method = '',
  url = '',
  headers: { cookie: _, ...headers },
}: IncomingMessage): LoggedRequest => ({
  method,
  path: url.replace(/([?&]a=)[^&]*/, '$1'),
  headers: { ...headers, ...(headers.authorization && { authorization: headers.authorization.replace(/=.*/, '=') }) },
});

/** Made when somebody first signs in, since it takes a while. */
const verifierIn = (company: Company) => (userName: string) => {
  const { verifiers } = company;
  if (!verifiers.has(userName) && personNamed(company, userName)) verifiers.set(userName, enrol(userName, password));
  return verifiers.get(userName);
};

/**
 * One of the service's servers. A token is good only where it was issued. Where it `greets`, a new push connection is
 * told all that a client needs to begin with, and not only its id.
 */
export const makeServer = (company: Company, greets: boolean) => {
  const faults = makeFaults();
  const requests: LoggedRequest[] = [];
  return {
    company,
    greets,
    signIns: makeSignIns(verifierIn(company)),
    tokens: new Map<string, UserId>(),
    sockets: new WebSocketServer({ noServer: true, handleProtocols: () => 'quelvan.main' }),
    faults,
    requests,
    /** Notes a request, and tells what is to go wrong with it. */
    arrive: (request: IncomingMessage) => {
      const logged = withoutSecrets(request);
      requests.push(logged);
      if (requests.length > keptRequests) requests.shift();
      return faults.next(logged.path);
    },
  };
};
export type Server = ReturnType<typeof makeServer>;
