import { Agent, get, request } from 'node:http';
import { setTimeout as sleep } from 'node:timers/promises';
import sharp from 'sharp';
import { WebSocket } from 'ws';
import { endpoints, type AppRelease } from '#domain/cloud/protocol';
import type { ProductSearchRequest } from '#domain/search/product-search';
import { TestClient } from '#backend/testing/test-client';
import { productName } from './products.ts';

/*
 * Child process that plays an attacker with as many connections as the server admits. Each of them keeps sending without
 * waiting. Its argument is an `Attack` as JSON, with the server's URL.
 */
const { url, kind, addresses, accounts } = JSON.parse(process.argv[2]!) as Attack & { url: string };

export interface Attack {
  kind: AttackKind;
  addresses: readonly string[];
  /** Without any, the attacker is a guest. */
  accounts: readonly Account[];
}

export interface Account {
  uid: string;
  session: string;
}

type AttackKind =
  | 'searches'
  | 'lists'
  | 'unindexed lists'
  | 'live queries'
  | 'live queries on ordered products'
  | 'live wishlists'
  | 'sign-ins'
  | 'tiny messages'
  | 'large messages'
  | 'quotes'
  | 'pages and files'
  | 'unfinished webhooks'
  | 'pictures';

const CONNECTIONS = 190;
const HTTP_CONNECTIONS = 1000;
/** Stops the connections from filling this process's memory when the server no longer reads from them. */
const MAX_UNSENT_BYTES = 1_000_000;

/** The most live queries of one connection. */
const MAX_LIVE_QUERIES = 100;

const headers = { 'X-Forwarded-For': addresses[0]! };
const { key } = (await (await fetch(url + endpoints.searchKey, { headers })).json()) as { key: string };
const words = Array.from({ length: 40 }, (_, index) => productName(index * 7)).join(' ');
const categories = Array.from({ length: 100 }, (_, index) => `category${index}`);

const search = (argument: Omit<ProductSearchRequest, 'key' | 'page'>) => ({
  do: 'call',
  name: 'search-findProducts',
  argument: { key, page: 0, ...argument },
});

const attacks: Partial<Record<AttackKind, readonly ((account?: Account) => object)[]>> = {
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
  // Each of them contains products of the order that a shopper places meanwhile.
  'live queries on ordered products': [
    () => ({
      do: 'watch',
      collection: 'products',
      query: { where: [['prodName', '!=', String(Math.random())]], limit: 10 },
    }),
  ],
  'live wishlists': [
    account => ({
      do: 'watch',
      collection: `users/${account!.uid}/wishlist`,
      query: { where: [['productId', '!=', String(Math.random())]] },
    }),
  ],
  'sign-ins': [
    () => ({ do: 'signInWithCode', verificationId: String(Math.random()), code: '123456' }),
    () => ({ do: 'resume', session: `someone.${Math.random()}` }),
    () => ({ do: 'forgetDevice', deviceToken: String(Math.random()) }),
    () => ({ do: 'sendCode', phoneNo: `+91${Math.floor(Math.random() * 1e10)}` }),
  ],
  'tiny messages': [() => ({ do: 'ping' }), () => ({ do: 'nothing' })],
  // Of a cart with as many products as the server accepts.
  quotes: [
    () => ({
      do: 'call',
      name: 'orders-getOrderPaymentDetails',
      argument: {
        address: { pincode: '682001', address: String(Math.random()) },
        products: Array.from({ length: 200 }, (_, index) => ({ productId: `p${index}`, quantity: 1 })),
      },
    }),
  ],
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
function attack(socket: WebSocket, account?: Account): void {
  let liveQueries = 0;
  const send = () => {
    if (socket.readyState !== WebSocket.OPEN) return;
    const isWatching = kind.startsWith('live');
    for (const request of attacks[kind] ?? [])
      if (socket.bufferedAmount < MAX_UNSENT_BYTES && !(isWatching && liveQueries++ > MAX_LIVE_QUERIES))
        socket.send(JSON.stringify({ id: ++lastId, ...request(account) }), {
          compress: kind === 'large messages',
        });
    setTimeout(send, kind === 'tiny messages' ? 0 : 50);
  };
  socket
    .on('error', () => {})
    .on('open', () => {
      if (account) socket.send(JSON.stringify({ id: ++lastId, do: 'resume', session: account.session }));
      send();
    });
}

function connect(address: string, account?: Account): void {
  const headers = { 'X-Forwarded-For': address };
  const socket = new WebSocket(url.replace('http', 'ws') + endpoints.socket, { headers });
  attack(socket, account);
  // The server may end the connection; an attacker connects again.
  socket.on('close', () => setTimeout(() => connect(address, account), 100));
}

/** Saves 500 wishlist entries at once, again and again. */
async function fillWishlist({ uid, session }: Account): Promise<void> {
  const client = await TestClient.open(url.replace('http', 'ws') + endpoints.socket, headers);
  await client.request({ do: 'resume', session });
  for (let run = 0; ; run++) {
    const writes = Array.from({ length: 500 }, (_, index) => {
      const path = `users/${uid}/wishlist/${index}`;
      return run % 2
        ? ({ kind: 'delete', path } as const)
        : ({ kind: 'set', path, data: { productId: `p${index}` } } as const);
    });
    await client.request({ do: 'write', writeId: `wishlist${run}`, writes }).catch(() => {});
    await sleep(1000);
  }
}

/** Uploads a small file with as many pixels as the server accepts, again and again. */
async function uploadPictures({ uid, session }: Account, body: string): Promise<void> {
  const client = await TestClient.open(url.replace('http', 'ws') + endpoints.socket, headers);
  await client.request({ do: 'resume', session });
  const Authorization = `Bearer ${await client.request<string>({ do: 'identityToken' })}`;
  const uploadAgain = async () => {
    for (;;) {
      const path = `${url}${endpoints.files}profile/${uid}/images/1.jpg`;
      await fetch(path, { method: 'POST', headers: { ...headers, Authorization }, body }).then(
        response => response.text(),
        () => sleep(100),
      );
    }
  };
  for (let count = 0; count < 4; count++) void uploadAgain();
}

const agent = new Agent({ keepAlive: true, maxSockets: Infinity });
/** Loads pages and files without end, and ignores the responses. */
function load(path: string, address: string): void {
  const loadAgain = () => setTimeout(() => load(path, address), 1);
  get(url + path, { agent, headers: { 'X-Forwarded-For': address } }, response =>
    response.resume().on('close', loadAgain),
  ).on('error', loadAgain);
}

if (kind === 'unfinished webhooks') {
  const body = Buffer.alloc(250_000);
  for (let count = 0; count < 4 * HTTP_CONNECTIONS; count++) {
    const headers = {
      'X-Forwarded-For': addresses[count % addresses.length],
      'Content-Length': body.length + 1,
    };
    request(`${url}${endpoints.pay}webhook`, { method: 'POST', agent: false, headers })
      .on('error', () => {})
      .write(body);
  }
} else if (kind === 'pages and files') {
  const { id } = (await (await fetch(url + endpoints.appRelease, { headers })).json()) as AppRelease;
  const paths = [
    '/',
    endpoints.firstVisit,
    `${endpoints.appRelease}/${id}?href=index.html`,
    endpoints.searchKey,
  ];
  for (let count = 0; count < HTTP_CONNECTIONS; count++)
    load(paths[count % paths.length]!, addresses[Math.floor(count / paths.length) % addresses.length]!);
} else if (kind === 'pictures') {
  const background = { r: 200, g: 120, b: 40 };
  const picture = sharp({ create: { width: 5990, height: 4340, channels: 3, background } });
  const body = `data:image/jpeg;base64,${(await picture.jpeg({ progressive: true }).toBuffer()).toString('base64')}`;
  for (const account of accounts) void uploadPictures(account, body);
} else {
  if (kind === 'live wishlists') for (const account of accounts) void fillWishlist(account);
  for (let count = 0; count < Math.max(CONNECTIONS, 2 * addresses.length); count++)
    connect(addresses[count % addresses.length]!, accounts[count % accounts.length]);
  // The server loads the home page once for many visitors, who must not wait for an attacker's turn.
  load(endpoints.firstVisit, addresses[0]!);
}
process.on('disconnect', () => process.exit());
