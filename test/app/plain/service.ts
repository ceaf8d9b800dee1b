import { srpGroup } from '../../../src/core/srpGroup';

const { N, g, k } = srpGroup;
const hex = (bytes: Iterable<number>) => [...bytes].map((byte) => byte.toString(16).padStart(2, '0')).join('');
const hash = async (text: string) =>
  hex(new Uint8Array(await crypto.subtle.digest('SHA-256', new TextEncoder().encode(text))));
const number = (digits: string) => BigInt(`0x${digits}`);
const power = (base: bigint, exponent: bigint) => {
  let [result, square] = [1n, base];
  for (let bits = exponent; bits > 0n; bits >>= 1n) {
    if (bits & 1n) result = (result * square) % N;
    square = (square * square) % N;
  }
  return result;
};

let token = '';
const post = async (path: string, body: object) => {
  const headers = {
    'Content-Type': 'application/json',
    'X-Quelvan-Protocol-Version': '2',
    ...(token && { Authorization: `srp6a token=${token}` }),
  };
  return (await fetch(path, { method: 'POST', headers, body: JSON.stringify(body) })).json();
};

export const signIn = async (userName: string, password: string) => {
  const a = number(hex(crypto.getRandomValues(new Uint8Array(32))));
  const A = power(g, a).toString(16);
  const { s, b } = await post('/auth/1', { userName, A });
  const u = number(await hash(A + number(b).toString(16)));
  const x = number(await hash((s + (await hash(`${userName}:${password}`))).toUpperCase()));
  const S = power((((number(b) - k * power(g, x)) % N) + N) % N, a + u * x);
  token = (await post('/auth/2', { A, M1: await hash(A + b + S.toString(16)) })).token;
};

export interface User {
  readonly id: string;
  readonly firstName: string;
  readonly lastName: string;
}
export const followTeam = (show: (users: readonly User[]) => void) => {
  const socket = new WebSocket(`ws://${location.host}/user/ws?a=${token}`, 'quelvan.main');
  socket.onmessage = (frame) => {
    const { __tpe, data } = JSON.parse(frame.data);
    if (__tpe === 'UserAndTeamProfileUpdate' && data.__tpe === 'ActiveUsers') show(Object.values(data.users));
  };
};

export interface Task {
  readonly id: string;
  readonly label: string;
  readonly due: { readonly due: string };
  readonly message?: { readonly content: string };
}
export const queryTasks = async (): Promise<readonly Task[]> => {
  const query = { createdBy: [], taskQueryTypes: [], completed: 'Others', subscribed: 'All' };
  return (await post('/task/query', { query, count: 50 })).result;
};
