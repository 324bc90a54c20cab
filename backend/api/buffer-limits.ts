import type { WebSocket } from 'ws';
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

interface ClientBuffer {
  client: Pick<WebSocket, 'terminate'>;
  address: string;
  bytes: number;
}

/**
 * Terminates the connections of an address that hold most, until it holds at most `maxBytes`. The others stay open,
 * because they can belong to other people in the same network.
 */
export function enforceAddressLimit(buffers: readonly ClientBuffer[], maxBytes: number): void {
  const totals = new Map<string, number>();
  for (const { address, bytes } of buffers) totals.set(address, (totals.get(address) ?? 0) + bytes);
  for (const [address, total] of totals) {
    if (total <= maxBytes) continue;
    logRepeatableEvent('limit exceeded', { limit: 'Too much unsent or unread data', ip: address });
    let excess = total - maxBytes;
    const largestFirst = buffers
      .filter(buffer => buffer.address === address)
      .sort((a, b) => b.bytes - a.bytes);
    for (const { client, bytes } of largestFirst) {
      if (excess <= 0) break;
      client.terminate();
      excess -= bytes;
    }
  }
}
