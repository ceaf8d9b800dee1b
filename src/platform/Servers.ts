const server = (hostName: string) => ({ hostName, port: 443, secure: true });

/** The service's servers, in the order in which they are tried. A build for phones names its own here. */
export const production = [
  server('one.quelvan.example'),
  server('two.quelvan.example'),
  server('three.quelvan.example'),
];
export const staging = [server('staging.quelvan.example')];
