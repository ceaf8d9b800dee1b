export interface HttpServer {
  readonly hostName: string;
  readonly port: number;
  readonly secure: boolean;
}

export const url = ({ hostName, port, secure }: HttpServer, path: string, webSocket = false) =>
  `${webSocket ? 'ws' : 'http'}${secure ? 's' : ''}://${hostName}:${port}${path.startsWith('/') ? '' : '/'}${path}`;
