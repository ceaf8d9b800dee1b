import type { IncomingHttpHeaders, IncomingMessage } from 'node:http';
import { WebSocketServer } from 'ws';
import type { UserId } from '../src/messages/shared/Ids';
import { type Company, personNamed } from './company/company';
import { makeFaults } from './faults';
import { makeSignIns } from './srp';

/** A request as it arrived, but for the token's text. */
export interface LoggedRequest {
  readonly method: string;
  readonly path: string;
  readonly headers: IncomingHttpHeaders;
}
const keptRequests = 1000;

const withoutToken = ({ method = '', url = '', headers }: IncomingMessage): LoggedRequest => ({
  method,
  path: url.replace(/([?&]a=)[^&]*/, '$1'),
  headers: { ...headers, ...(headers.authorization && { authorization: headers.authorization.replace(/=.*/, '=') }) },
});

/** One of the service's servers. A token is good only where it was issued. */
export const makeServer = (company: Company) => {
  const faults = makeFaults();
  const requests: LoggedRequest[] = [];
  return {
    company,
    signIns: makeSignIns((userName) => personNamed(company, userName)?.verifier),
    tokens: new Map<string, UserId>(),
    sockets: new WebSocketServer({ noServer: true, handleProtocols: () => 'quelvan.main' }),
    faults,
    requests,
    /** Notes a request, and tells what is to go wrong with it. */
    arrive: (request: IncomingMessage) => {
      const logged = withoutToken(request);
      requests.push(logged);
      if (requests.length > keptRequests) requests.shift();
      return faults.next(logged.path);
    },
  };
};
export type Server = ReturnType<typeof makeServer>;
