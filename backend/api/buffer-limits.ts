import type { WebSocket } from 'ws';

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
function getPartialMessageBytes(client: WebSocket): number {
  const { _receiver } = client as unknown as {
    _receiver: { _bufferedBytes: number; _messageLength: number };
  };
  return _receiver._bufferedBytes + _receiver._messageLength;
}
