type Kind = 'NonStandard' | 'Progress' | 'Success' | 'Redirect' | 'ClientError' | 'ServerError';
export interface HttpStatusCode {
  readonly kind: Kind;
  readonly code: number;
  readonly reason: string;
  readonly description: string;
}

const table: Readonly<Record<Kind, Readonly<Record<number, readonly [reason: string, description: string]>>>> = {
  NonStandard: {
    0: [
      'LibrarySpec',
      'There is a non-standard behaviour. Client library returned 0 code. This could mean timeout/no-network.',
    ],
  },
  Progress: {
    100: ['Continue', 'The client can send the request body.'],
    101: ['Switching Protocols', 'The server switches to the requested protocol.'],
    102: ['Processing', 'The server is still processing the request.'],
  },
  Success: {
    200: ['OK', 'OK'],
    201: ['Created', 'The request created a resource.'],
    202: ['Accepted', 'The request was accepted and will be processed later.'],
    203: ['Non-Authoritative Information', 'A proxy has modified the response.'],
    204: ['No Content', ''],
    205: ['Reset Content', 'The client should reset its view.'],
    206: ['Partial Content', 'The response contains only the requested range.'],
    207: ['Multi-Status', 'The response contains several statuses.'],
    208: ['Already Reported', 'The members were listed earlier in the response.'],
    226: ['IM Used', 'The response contains the changes since an earlier version.'],
  },
  Redirect: {
    300: ['Multiple Choices', 'The resource has several representations to choose from.'],
    301: ['Moved Permanently', 'The resource has moved permanently.'],
    302: ['Found', 'The resource has moved temporarily.'],
    303: ['See Other', 'The response is available at another URL.'],
    304: ['Not Modified', 'The cached copy is up to date.'],
    305: ['Use Proxy', 'The resource is only available through a proxy.'],
    307: ['Temporary Redirect', 'The request should be repeated at another URL.'],
    308: ['Permanent Redirect', 'This and later requests should go to another URL.'],
  },
  ClientError: {
    400: ['Bad Request', 'The server does not understand the request.'],
    401: ['Unauthorized', 'The request requires authentication.'],
    402: ['Payment Required', 'The request requires a payment.'],
    403: ['Forbidden', 'The server refuses the request.'],
    404: ['Not Found', 'The resource does not exist.'],
    405: ['Method Not Allowed', 'The resource does not support the request method.'],
    406: ['Not Acceptable', 'The resource is not available in an accepted format.'],
    407: ['Proxy Authentication Required', 'The proxy requires authentication.'],
    408: ['Request Timeout', 'The request took too long to arrive.'],
    409: ['Conflict', 'The request conflicts with the current state of the resource.'],
    410: ['Gone', 'The resource no longer exists.'],
    411: ['Length Required', 'The request must specify the length of its body.'],
    412: ['Precondition Failed', 'A precondition of the request is not met.'],
    413: ['Request Entity Too Large', 'The request body is too large.'],
    414: ['Request-URI Too Long', 'The URL is too long.'],
    415: ['Unsupported Media Type', 'The server does not support the format of the request body.'],
    416: ['Requested Range Not Satisfiable', 'The resource does not have the requested range.'],
    417: ['Expectation Failed', 'The server cannot meet the expectations of the request.'],
    420: ['Enhance Your Calm', 'The client has sent too many requests.'],
    422: ['Unprocessable Entity', 'The request body is well-formed but invalid.'],
    423: ['Locked', 'The resource is locked.'],
    424: ['Failed Dependency', 'The request depends on another request that failed.'],
    425: ['Unordered Collection', 'The collection is unordered.'],
    426: ['Upgrade Required', 'The client must switch to another protocol.'],
    428: ['Precondition Required', 'The request must have a precondition.'],
    429: ['Too Many Requests', 'The client has sent too many requests in a short time.'],
    431: ['Request Header Fields Too Large', 'The request headers are too large.'],
    449: ['Retry With', 'The request should be repeated with more information.'],
    450: ['Blocked by Windows Parental Controls', 'Parental controls block the URL.'],
    451: ['Unavailable For Legal Reasons', 'The resource is unavailable for legal reasons.'],
  },
  ServerError: {
    500: ['Internal Server Error', 'An error occurred on the server.'],
    501: ['Not Implemented', 'The server does not support the request.'],
    502: ['Bad Gateway', 'An upstream server sent an invalid response.'],
    503: ['Service Unavailable', 'The server is temporarily unavailable.'],
    504: ['Gateway Timeout', 'An upstream server did not respond in time.'],
    505: ['HTTP Version Not Supported', 'The server does not support the HTTP version.'],
    506: ['Variant Also Negotiates', 'The content negotiation of the server is misconfigured.'],
    507: ['Insufficient Storage', 'The server has run out of storage.'],
    508: ['Loop Detected', 'The request led to an infinite loop on the server.'],
    509: ['Bandwidth Limit Exceeded', 'The server has exceeded its bandwidth limit.'],
    510: ['Not Extended', 'The request requires an extension.'],
    511: ['Network Authentication Required', 'The network requires authentication.'],
    598: ['Network read timeout error', ''],
    599: ['Network connect timeout error', ''],
  },
};

const byCode = new Map<number, HttpStatusCode>();
for (const [kind, codes] of Object.entries(table))
  for (const [code, [reason, description]] of Object.entries(codes))
    byCode.set(Number(code), { kind: kind as Kind, code: Number(code), reason, description });

/** Unknown codes count as 500, an internal server error. */
export const fromCode = (code: number): HttpStatusCode => byCode.get(code) ?? byCode.get(500)!;

export const show = ({ kind, code, reason, description }: HttpStatusCode) =>
  `${kind}(${code},${reason},${description},)`;
