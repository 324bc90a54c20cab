import { once } from 'node:events';
import { setTimeout as sleep } from 'node:timers/promises';
import sharp from 'sharp';
import { ApiError } from '#domain/cloud/api-error';
import { endpoints } from '#domain/cloud/protocol';
import { TestShopper } from '#backend/modules/orders/testing/test-shopper';
import { TestClient } from '#backend/testing/test-client';
import type { Account } from './attack-clients.ts';
import { productName } from './products.ts';
import { measureTime } from './timing.ts';

/** What ordinary people do while somebody attacks the shop. Each function returns how long the requests took. */

interface Visit {
  url: string;
  address: string;
  /** When it ends, in epoch milliseconds. */
  until: number;
  /** Called for each request that exceeds a limit, or whose connection is closed for that. Without it, the benchmark ends. */
  onRefusal?(): void;
}

/** A user can place 60 orders an hour. */
const MAX_ORDERS = 50;

const connect = ({ url, address }: Visit) =>
  TestClient.open(url.replace('http', 'ws') + endpoints.socket, { 'X-Forwarded-For': address });

const resume = (client: TestClient, { session }: Account) => client.request({ do: 'resume', session });

function rejectOnClose({ socket }: TestClient): Promise<never> {
  const closed = once(socket, 'close').then(() => {
    throw new ApiError('too-many', 'The server has closed the connection');
  });
  closed.catch(() => {}); // it is also closed at the end
  return closed;
}

/** Browses like a guest. */
export async function browse(visit: Visit, productCount: number): Promise<number[]> {
  const headers = { 'X-Forwarded-For': visit.address };
  const { key } = (await (await fetch(visit.url + endpoints.searchKey, { headers })).json()) as {
    key: string;
  };
  let client = await connect(visit);
  let closed = rejectOnClose(client);
  const durations: number[] = [];
  for (let run = 0; Date.now() < visit.until; run++) {
    const number = (run * 997) % productCount;
    const query = { where: [['categories', 'has', `category${number % 40}`]], limit: 24 } as const;
    const requests = [
      () => client.request({ do: 'read', path: `products/p${number}` }),
      () => client.request({ do: 'list', collection: 'products', query }),
      () =>
        client.request({
          do: 'call',
          name: 'search-findProducts',
          argument: { key, page: 0, text: productName(number).split(' ')[0] },
        }),
      async () => {
        const live = await client.watch('products', query, () => {});
        void client.request({ do: 'unwatch', live });
      },
      async () => (await fetch(visit.url + endpoints.firstVisit, { headers })).text(),
    ];
    try {
      durations.push(await measureTime(() => Promise.race([requests[run % requests.length]!(), closed])));
    } catch (error) {
      if (!visit.onRefusal || !(error instanceof ApiError) || error.code !== 'too-many') throw error;
      visit.onRefusal();
      if (client.socket.readyState !== client.socket.OPEN) {
        client = await connect(visit);
        closed = rejectOnClose(client);
      }
    }
    await sleep(1000 * Math.random());
  }
  client.socket.close();
  return durations;
}

/** Orders the same products again and again, at most as often as one user may. */
export async function order(
  visit: Visit,
  account: Account,
  productIds: readonly string[],
): Promise<number[]> {
  const client = await connect(visit);
  await resume(client, account);
  const shopper = new TestShopper(client, account.uid);
  const order = await shopper.order({ items: productIds.map(id => [id, 1] as const) });
  const durations: number[] = [];
  do {
    const msgId = `order${durations.length}`;
    durations.push(await measureTime(() => shopper.place({ ...order, msgId })));
    await sleep(1500);
  } while (Date.now() < visit.until && durations.length < MAX_ORDERS);
  client.socket.close();
  return durations;
}

/** Uploads an ordinary photo now and then, such as the proof of a payment. */
export async function uploadPhotos(visit: Visit, account: Account): Promise<number[]> {
  const client = await connect(visit);
  await resume(client, account);
  const Authorization = `Bearer ${await client.request<string>({ do: 'identityToken' })}`;
  const headers = { 'X-Forwarded-For': visit.address, Authorization };
  const photo = sharp({ create: { width: 1600, height: 1200, channels: 3, background: 'teal' } });
  const body = `data:image/jpeg;base64,${(await photo.jpeg().toBuffer()).toString('base64')}`;
  const path = `${visit.url}${endpoints.files}profile/${account.uid}/images/1.jpg`;
  const durations: number[] = [];
  do {
    durations.push(
      await measureTime(async () => {
        const response = await fetch(path, { method: 'POST', headers, body });
        if (!response.ok) throw new Error(`An upload was rejected: ${await response.text()}`);
      }),
    );
    await sleep(3000);
  } while (Date.now() < visit.until);
  client.socket.close();
  return durations;
}
