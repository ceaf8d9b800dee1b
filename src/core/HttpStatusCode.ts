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
    100: ['Continue', 'The request may go on with its body.'],
    101: ['Switching Protocols', 'The server changes to the protocol asked for.'],
    102: ['Processing', 'The server works on the request and has no answer yet.'],
  },
  Success: {
    200: ['OK', 'OK'],
    201: ['Created', 'Something new was made.'],
    202: ['Accepted', 'The request was taken and will be worked on later.'],
    203: ['Non-Authoritative Information', 'The answer was changed on its way.'],
    204: ['No Content', ''],
    205: ['Reset Content', 'The client should clear what it shows.'],
    206: ['Partial Content', 'The answer holds the part asked for.'],
    207: ['Multi-Status', 'The answer holds several statuses.'],
    208: ['Already Reported', 'The members were listed before.'],
    226: ['IM Used', 'The answer holds the changes since an earlier one.'],
  },
  Redirect: {
    300: ['Multiple Choices', 'There are several things to choose from.'],
    301: ['Moved Permanently', 'The thing has a new address for good.'],
    302: ['Found', 'The thing is at another address for now.'],
    303: ['See Other', 'The answer is at another address.'],
    304: ['Not Modified', 'The copy that the client holds is current.'],
    305: ['Use Proxy', 'The thing is reached through a proxy only.'],
    307: ['Temporary Redirect', 'The request should be repeated at another address.'],
    308: ['Permanent Redirect', 'This and later requests should go to another address.'],
  },
  ClientError: {
    400: ['Bad Request', 'The server does not understand the request.'],
    401: ['Unauthorized', 'The request needs a valid sign-in.'],
    402: ['Payment Required', 'The request needs a payment.'],
    403: ['Forbidden', 'The server refuses the request.'],
    404: ['Not Found', 'There is nothing at this address.'],
    405: ['Method Not Allowed', 'This address does not take the method.'],
    406: ['Not Acceptable', 'There is no answer in a form that the client takes.'],
    407: ['Proxy Authentication Required', 'The proxy needs a sign-in.'],
    408: ['Request Timeout', 'The request took too long to arrive.'],
    409: ['Conflict', 'The request does not fit the present state.'],
    410: ['Gone', 'The thing was here and is no more.'],
    411: ['Length Required', 'The request must say its length.'],
    412: ['Precondition Failed', 'A condition of the request does not hold.'],
    413: ['Request Entity Too Large', 'The body is larger than the server takes.'],
    414: ['Request-URI Too Long', 'The address is longer than the server takes.'],
    415: ['Unsupported Media Type', 'The server does not take this kind of body.'],
    416: ['Requested Range Not Satisfiable', 'The thing has no such part.'],
    417: ['Expectation Failed', 'The server cannot do what the request expects.'],
    420: ['Enhance Your Calm', 'There were too many requests.'],
    422: ['Unprocessable Entity', 'The body is well formed but makes no sense.'],
    423: ['Locked', 'The thing is locked.'],
    424: ['Failed Dependency', 'A request that this one needs has failed.'],
    425: ['Unordered Collection', 'The collection has no order.'],
    426: ['Upgrade Required', 'The client should change to another protocol.'],
    428: ['Precondition Required', 'The request must name a condition.'],
    429: ['Too Many Requests', 'There were too many requests in a short time.'],
    431: ['Request Header Fields Too Large', 'The headers are larger than the server takes.'],
    449: ['Retry With', 'The request should be repeated with more in it.'],
    450: ['Blocked by Windows Parental Controls', 'A parental control blocks the address.'],
    451: ['Unavailable For Legal Reasons', 'The law forbids an answer.'],
  },
  ServerError: {
    500: ['Internal Server Error', 'The server failed.'],
    501: ['Not Implemented', 'The server cannot do this.'],
    502: ['Bad Gateway', 'A server behind this one gave a bad answer.'],
    503: ['Service Unavailable', 'The server cannot answer at the moment.'],
    504: ['Gateway Timeout', 'A server behind this one gave no answer in time.'],
    505: ['HTTP Version Not Supported', 'The server does not speak this version.'],
    506: ['Variant Also Negotiates', 'The server cannot decide which answer to give.'],
    507: ['Insufficient Storage', 'The server has no room left.'],
    508: ['Loop Detected', 'The request leads back to itself.'],
    509: ['Bandwidth Limit Exceeded', 'The server has sent all that it may.'],
    510: ['Not Extended', 'The request needs an extension.'],
    511: ['Network Authentication Required', 'The network needs a sign-in.'],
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
