const { hostname, port, protocol } = location;
const secure = protocol === 'https:';

/** Browsers use the server that the page comes from. */
export const production = [{ hostName: hostname, port: Number(port) || (secure ? 443 : 80), secure }];
export const staging = production;
