import { Agent, get } from 'node:http';
import { WebSocket } from 'ws';
import { endpoints, type AppRelease } from '#domain/cloud/protocol';
import type { ProductSearchRequest } from '#domain/search/product-search';
import { productName } from './products.ts';

/*
 * Child process that plays one address without an account, with as many connections as the server admits. Each of them
 * keeps sending without waiting. Arguments: the server URL, the address, and the kind of attack.
 */
const [, , url, address, kind] = process.argv as string[] as [string, string, string, string, AttackKind];

export type AttackKind =
  | 'searches'
  | 'lists'
  | 'unindexed lists'
  | 'live queries'
  | 'sign-ins'
  | 'tiny messages'
  | 'large messages'
  | 'pages and files';

const CONNECTIONS = 190;
const HTTP_CONNECTIONS = 1000;
/** Stops the connections from filling this process's memory when the server no longer reads from them. */
const MAX_UNSENT_BYTES = 1_000_000;

const headers = { 'X-Forwarded-For': address };
const { key } = (await (await fetch(url + endpoints.searchKey, { headers })).json()) as { key: string };
const words = Array.from({ length: 40 }, (_, index) => productName(index * 7)).join(' ');
const categories = Array.from({ length: 100 }, (_, index) => `category${index}`);

const search = (argument: Omit<ProductSearchRequest, 'key' | 'page'>) => ({
  do: 'call',
  name: 'search-findProducts',
  argument: { key, page: 0, ...argument },
});

const attacks: Partial<Record<AttackKind, readonly (() => object)[]>> = {
  searches: [
    () => search({ text: '', like: { text: words, categories } }),
    () => search({ text: words }),
    () => search({ text: 'a b c d e f g h i j k l' }),
    () =>
      search({
        text: '',
        filter: categories
          .slice(0, 50)
          .map(id => `categoryId:${id} OR discount:1 TO 99`)
          .join(' OR '),
      }),
    () => search({ text: '', sorting: ['nameToSearch', 'asc'] }),
  ],
  lists: [
    () => ({ do: 'list', collection: 'products', query: {} }),
    () => ({
      do: 'list',
      collection: 'products',
      query: { where: [['prodDesc', '==', String(Math.random())]], orderBy: ['prodDesc', 'ascending'] },
    }),
  ],
  'unindexed lists': [
    () => ({
      do: 'list',
      collection: 'products',
      query: { where: unindexedConditions(), orderBy: ['prodDesc', 'ascending'] },
    }),
  ],
  // Each of them a result of its own, which the server keeps up to date.
  'live queries': [
    () => ({
      do: 'watch',
      collection: 'products',
      query: { where: [['prodName', '!=', String(Math.random())]] },
    }),
  ],
  'sign-ins': [
    () => ({ do: 'signInWithCode', verificationId: String(Math.random()), code: '123456' }),
    () => ({ do: 'resume', session: `someone.${Math.random()}` }),
    () => ({ do: 'forgetDevice', deviceToken: String(Math.random()) }),
    () => ({ do: 'sendCode', phoneNo: `+91${Math.floor(Math.random() * 1e10)}` }),
  ],
  'tiny messages': [() => ({ do: 'ping' }), () => ({ do: 'nothing' })],
  'large messages': [
    () => ({ do: 'write', writeId: 'x', writes: [{ kind: 'set', path: 'products/x', data: large }] }),
  ],
};
/** Close to the megabyte that the server accepts from a guest. A larger message only closes the connection. */
const large = { text: Array.from({ length: 31_000 }, () => 'x'.repeat(30)) };

const unindexedConditions = () =>
  ['prodDesc', 'coverPic', 'deal', 'prodPrice', 'searchKeywords', 'images'].map(field => [
    field,
    '!=',
    Math.random(),
  ]);

let lastId = 0;
function attack(socket: WebSocket): void {
  const send = () => {
    if (socket.readyState !== WebSocket.OPEN) return;
    for (const request of attacks[kind] ?? [])
      if (socket.bufferedAmount < MAX_UNSENT_BYTES)
        socket.send(JSON.stringify({ id: ++lastId, ...request() }), { compress: kind === 'large messages' });
    setTimeout(send, kind === 'tiny messages' ? 0 : 50);
  };
  socket.on('open', send).on('error', () => {});
  // The server may end the connection; an attacker connects again.
  socket.on('close', () => setTimeout(connect, 100));
}

const connect = () =>
  attack(new WebSocket(url.replace('http', 'ws') + endpoints.socket, { headers, perMessageDeflate: true }));

const agent = new Agent({ keepAlive: true, maxSockets: Infinity });
/** Loads pages and files without end, and ignores the responses. */
function load(path: string): void {
  const loadAgain = () => setTimeout(() => load(path), 1);
  get(url + path, { agent, headers }, response => response.resume().on('close', loadAgain)).on(
    'error',
    loadAgain,
  );
}

if (kind === 'pages and files') {
  const { id } = (await (await fetch(url + endpoints.appRelease, { headers })).json()) as AppRelease;
  const paths = [
    '/',
    endpoints.firstVisit,
    `${endpoints.appRelease}/${id}?href=index.html`,
    endpoints.searchKey,
  ];
  for (let count = 0; count < HTTP_CONNECTIONS; count++) load(paths[count % paths.length]!);
} else for (let count = 0; count < CONNECTIONS; count++) connect();
process.on('disconnect', () => process.exit());
