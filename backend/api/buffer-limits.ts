import type { DeflateRaw } from 'node:zlib';
import type { WebSocket } from 'ws';
import { FairQueue } from '#backend/lib/fair-queue';
import { logRepeatableEvent } from '#backend/lib/logger';

/** Smaller partial messages are normal and harmless, so they are not counted. */
const MIN_COUNTED_BYTES = 64 * 1024;

/**
 * Terminates the connections whose partly received messages push the total above `maxBytes`. A few compressed
 * kilobytes can inflate to a maximum-size message, so many clients that never finish one could exhaust the memory.
 */
export function enforceReceiveBufferLimit(clients: Iterable<WebSocket>, maxBytes: number): void {
  let totalBytes = 0;
  for (const client of clients) {
    const size = getPartialMessageBytes(client);
    if (size < MIN_COUNTED_BYTES) continue;
    if (totalBytes + size > maxBytes) client.terminate();
    else totalBytes += size;
  }
}

/** Reads private fields of the `ws` package; connection.spec.ts fails if they change. */
export function getPartialMessageBytes(client: WebSocket): number {
  const { _receiver } = client as unknown as {
    _receiver: { _bufferedBytes: number; _messageLength: number };
  };
  return _receiver._bufferedBytes + _receiver._messageLength;
}

type Decompressed = (error: Error | null, data?: Buffer) => void;

/** Private fields of the `ws` package; connection.spec.ts fails if they change. */
interface Compression {
  _maxPayload: number;
  /** Created for the first compressed response. */
  _deflate: DeflateRaw | null;
  decompress(data: Buffer, isLast: boolean, callback: Decompressed): void;
  compress(data: Buffer | string, isLast: boolean, callback: Decompressed): void;
}
interface Receiver {
  _maxPayload: number;
  _extensions: { 'permessage-deflate'?: Compression };
}

const getReceiver = (client: WebSocket) => (client as unknown as { _receiver: Receiver })._receiver;

/** Limits the size of the client's next messages. A larger one is not decompressed to its end. */
export function limitMessageSize(client: WebSocket, maxBytes: number): void {
  const receiver = getReceiver(client);
  receiver._maxPayload = maxBytes;
  const compression = receiver._extensions['permessage-deflate'];
  if (compression) compression._maxPayload = maxBytes;
}

const DECOMPRESSED_BYTES_PER_MS = 200_000;
let decompressedBytes = 0;

/** All clients share the few threads that compress and decompress. */
const decompressions = new FairQueue({
  perAccount: 4,
  shortTaskMs: 1,
  restFactor: 4,
  // The time of day would make addresses rest for small messages too while the server is busy.
  clock: () => decompressedBytes / DECOMPRESSED_BYTES_PER_MS,
});

/**
 * Lets an account pause between messages that expand to much. A packet can contain dozens that expand a thousandfold, and
 * a paused socket still processes all of them. `isAbandoned` tells whether nobody needs them any more.
 */
export function decompressInTurn(client: WebSocket, account: string, isAbandoned: () => boolean): void {
  const compression = getReceiver(client)._extensions['permessage-deflate'];
  if (!compression) return;
  const decompress = compression.decompress.bind(compression);
  compression.decompress = (data, isLast, callback) => {
    const task = () =>
      new Promise<void>(resolve => {
        const finish: Decompressed = (error, result) => {
          decompressedBytes += result?.length ?? compression._maxPayload;
          resolve();
          callback(error, result);
        };
        if (isAbandoned()) {
          resolve();
          callback(new Error('The connection is closed'));
        } else decompress(data, isLast, finish);
      });
    void decompressions.run('', task, { account, isStaff: false });
  };
}

const COMPRESSED_BYTES_PER_MS = 50_000;
let compressedBytes = 0;

/** Without turns, a few lists of several megabytes would delay everybody's responses. */
const compressions = new FairQueue({
  concurrency: 3,
  perAccount: 2,
  clock: () => compressedBytes / COMPRESSED_BYTES_PER_MS,
});

/** Creating a compressor takes as long as compressing a small response, but each of them occupies 220 kB. */
const MAX_IDLE_COMPRESSORS = 250;
/** The connections whose compressors are kept for their next response. The one that was used last is at the end. */
const withIdleCompressor = new Set<Compression>();

function keepCompressor(compression: Compression): void {
  withIdleCompressor.add(compression);
  if (withIdleCompressor.size <= MAX_IDLE_COMPRESSORS) return;
  const [oldest] = withIdleCompressor;
  withIdleCompressor.delete(oldest!);
  oldest!._deflate?.close();
  oldest!._deflate = null;
}

/** Lets accounts take turns with the compression of their responses. */
export function compressInTurn(client: WebSocket, getAccount: () => string): void {
  const compression = getReceiver(client)._extensions['permessage-deflate'];
  if (!compression) return;
  client.once('close', () => withIdleCompressor.delete(compression));
  const compress = compression.compress.bind(compression);
  compression.compress = (data, isLast, callback) => {
    const task = () =>
      new Promise<void>(resolve => {
        const finish: Decompressed = (error, result) => {
          compressedBytes += data.length;
          if (client.readyState !== client.CLOSED) keepCompressor(compression);
          resolve();
          callback(error, result);
        };
        withIdleCompressor.delete(compression);
        if (client.readyState === client.CLOSED) finish(new Error('The connection is closed'));
        else compress(data, isLast, finish);
      });
    const size = String(Math.ceil(Math.log2(data.length + 1)));
    void compressions.run(size, task, { account: getAccount(), isStaff: false });
  };
}

interface ClientBuffer {
  client: Pick<WebSocket, 'terminate'>;
  address: string;
  bytes: number;
}

/**
 * Terminates the connections of an address that hold most, until it holds at most `maxBytes`, or less if many addresses
 * together exceed `maxTotalBytes`. The others stay open, because they can belong to other people in the same network.
 */
export function enforceAddressLimit(
  buffers: readonly ClientBuffer[],
  maxBytes: number,
  maxTotalBytes: number,
): void {
  const totals = new Map<string, number>();
  for (const { address, bytes } of buffers) totals.set(address, (totals.get(address) ?? 0) + bytes);
  const limit = Math.min(maxBytes, calculateEqualShare([...totals.values()], maxTotalBytes));
  for (const [address, total] of totals) {
    if (total <= limit) continue;
    logRepeatableEvent('limit exceeded', { limit: 'Too much unsent or unread data', ip: address });
    const ofAddress = buffers.filter(buffer => buffer.address === address);
    terminateLargest(ofAddress, total - limit);
  }
}

function terminateLargest(buffers: readonly Omit<ClientBuffer, 'address'>[], excess: number): void {
  for (const { client, bytes } of buffers.toSorted((one, other) => other.bytes - one.bytes)) {
    if (excess <= 0) break;
    client.terminate();
    excess -= bytes;
  }
}

interface LiveQueryClient extends Pick<WebSocket, 'terminate'> {
  account: string;
  /** What the results of its live queries take, some of which it may share with others. */
  liveQueryBytes: number;
  /** How much more all results of its account take than they may. */
  excessLiveQueryBytes: number;
}

/**
 * Terminates the connections with the largest results of an account whose live queries take too much memory. Results can
 * grow after they were admitted. The client connects again, and the excess queries are then rejected.
 */
export function enforceLiveQueryLimit(clients: readonly LiveQueryClient[]): void {
  const excessive = clients.filter(({ excessLiveQueryBytes }) => excessLiveQueryBytes > 0);
  for (const account of new Set(excessive.map(client => client.account))) {
    const group = excessive.filter(client => client.account === account);
    logRepeatableEvent('limit exceeded', { limit: 'Too much data in live queries', account });
    const results = group.map(client => ({ client, bytes: client.liveQueryBytes }));
    terminateLargest(results, group[0]!.excessLiveQueryBytes);
  }
}

/** Returns how much each can have if those who need less leave the rest to the others. */
function calculateEqualShare(amounts: readonly number[], total: number): number {
  let left = total;
  for (const [index, amount] of amounts.toSorted((one, other) => one - other).entries()) {
    const share = left / (amounts.length - index);
    if (amount > share) return share;
    left -= amount;
  }
  return Infinity;
}
