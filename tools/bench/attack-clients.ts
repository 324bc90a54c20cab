import { WebSocket } from 'ws';
import { endpoints } from '#domain/cloud/protocol';
import type { ProductSearchRequest } from '#domain/search/product-search';
import { productName } from './products.ts';

/*
 * Child process that plays one address without an account, with as many connections as the server admits. Each of them
 * keeps sending without waiting. Arguments: the server URL, the address, and the kind of attack.
 */
const [, , url, address, kind] = process.argv as string[] as [string, string, string, string, AttackKind];

export type AttackKind = 'searches' | 'lists' | 'tiny messages' | 'large messages';

const CONNECTIONS = 190;
/** Stops a connection from filling this process's memory when the server no longer reads from it. */
const MAX_UNSENT_BYTES = 10_000_000;

const headers = { 'X-Forwarded-For': address };
const { key } = (await (await fetch(url + endpoints.searchKey, { headers })).json()) as { key: string };
const words = Array.from({ length: 40 }, (_, index) => productName(index * 7)).join(' ');
const categories = Array.from({ length: 100 }, (_, index) => `category${index}`);

const search = (argument: Omit<ProductSearchRequest, 'key' | 'page'>) => ({
  do: 'call',
  name: 'search-findProducts',
  argument: { key, page: 0, ...argument },
});

const attacks: Record<AttackKind, readonly (() => object)[]> = {
  searches: [
    () => search({ text: '', like: { text: words, categories } }),
    () => search({ text: words }),
    () => search({ text: 'a b c d e f g h i j k l' }),
    () =>
      search({ text: '', filter: categories.map(id => `categoryId:${id} OR discount:1 TO 99`).join(' OR ') }),
  ],
  lists: [
    () => ({ do: 'list', collection: 'products', query: {} }),
    () => ({
      do: 'list',
      collection: 'products',
      query: { where: [['prodDesc', '==', String(Math.random())]], orderBy: ['prodDesc', 'ascending'] },
    }),
  ],
  'tiny messages': [() => ({ do: 'ping' }), () => ({ do: 'nothing' })],
  'large messages': [
    () => ({ do: 'write', writeId: 'x', writes: [{ kind: 'set', path: 'products/x', data: large }] }),
  ],
};
const large = { text: Array.from({ length: 190_000 }, () => 'x'.repeat(30)) };

let lastId = 0;
function attack(socket: WebSocket): void {
  const send = () => {
    if (socket.readyState !== WebSocket.OPEN) return;
    for (const request of attacks[kind])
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
for (let count = 0; count < CONNECTIONS; count++) connect();
process.on('disconnect', () => process.exit());
