import type { IncomingMessage } from 'node:http';
import type { AnyCodec } from '../src/core/Codec';
import { JsonFailure } from '../src/core/JsonFailure';
import { WorkspaceId } from '../src/messages/shared/Ids';
import { workspaces } from './company/configuration';
import { makeErrorReply, Refusal, type Reply } from './reply';
import { bytes, type Route } from './route';
import type { Server } from './server';

export const parseRequestUrl = ({ url = '' }: IncomingMessage) => {
  const [pathname = '', search] = url.split('?');
  return { pathname, query: new URLSearchParams(search) };
};

export const findUserByToken = ({ company, tokens }: Server, token = '') => {
  const person = company.people.get(tokens.get(token)!);
  return person?.deactivated ? undefined : person;
};
/** The response to a missing or invalid token. Unknown tokens count as expired (412), so that apps sign in again. */
export const makeTokenErrorReply = (token: string | undefined) =>
  token ? makeErrorReply(412, 'The token has expired') : makeErrorReply(401, 'The token is missing');

const readBody = (codec: AnyCodec | undefined, content: Uint8Array) => {
  if (codec === bytes) return content;
  if (!codec) return content.length === 0 ? undefined : new JsonFailure('The request must not have a body');
  try {
    return codec.read(JSON.parse(Buffer.from(content).toString()));
  } catch (error) {
    return new JsonFailure(String(error));
  }
};

/** Finds the route for a request, checks the request, and returns the response of the route. */
export const dispatch = async (
  routes: readonly Route[],
  server: Server,
  request: IncomingMessage,
  content: Uint8Array,
): Promise<Reply> => {
  const { method, headers } = request;
  const { pathname, query } = parseRequestUrl(request);
  const scoped = /^\/workspace\/([^/]+)(\/.*)$/.exec(pathname);
  const workspaceId = scoped ? WorkspaceId.read(scoped[1]) : undefined;
  if (workspaceId instanceof JsonFailure) return makeErrorReply(404, 'No such workspace');

  const workspace = Object.values(workspaces).find(({ id }) => id === workspaceId);
  if (workspaceId && !workspace) return makeErrorReply(404, 'No such workspace');

  const path = scoped?.[2] ?? pathname;
  const candidates = routes.flatMap((row) => {
    const at = scoped && !row.allowsWorkspace ? undefined : row.path.read(path);
    return at ? [{ row, at }] : [];
  });
  const found = candidates.find(({ row }) => row.method === method);
  if (!found) {
    const Allow = candidates.map(({ row }) => row.method).join(', ');
    return Allow ? makeErrorReply(405, `Allowed methods: ${Allow}`, { Allow }) : makeErrorReply(404, 'No such path');
  }
  const { row, at: pathValues } = found;
  const { access = 'app' } = row;

  const token = /^srp6a token=([\w-]+)$/.exec(headers.authorization ?? '')?.[1];
  const person = access === 'open' ? undefined : findUserByToken(server, token);
  if (!person && access !== 'open') return makeTokenErrorReply(token);
  if (workspace && ![...(person?.workspaces ?? [])].some((one) => one.workspaceId === workspace.id)) {
    return makeErrorReply(403, 'You are not a member of the workspace');
  }
  if (access === 'app' && headers['x-quelvan-protocol-version'] !== '2') {
    return makeErrorReply(400, 'x-quelvan-protocol-version must be 2');
  }

  const isJson = /^application\/json(; ?charset=utf-8)?$/i.test(headers['content-type'] ?? '');
  if (row.body && row.body !== bytes && !isJson) return makeErrorReply(415, 'The body must be application/json');
  const body = readBody(row.body, content);
  if (body instanceof JsonFailure) return makeErrorReply(400, body.message);

  try {
    return await row.respond({
      company: server.company,
      server,
      person,
      pathValues,
      path,
      ...(workspaceId && { workspaceId }),
      query,
      headers,
      body,
    });
  } catch (error) {
    if (error instanceof Refusal) return error.reply;
    throw error;
  }
};
