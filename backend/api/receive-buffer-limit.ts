import type { WebSocket } from 'ws';

/** Smaller ones are everywhere and do no harm. */
const worthCounting = 64 * 1024;

/**
 * Ends connections whose unfinished messages take more than `most` bytes together. A few packed kilobytes unfold into a
 * message of the largest size, so that a crowd of clients who never finish theirs would soon fill the memory.
 */
export function enforceReceiveBufferLimit(clients: Iterable<WebSocket>, most: number): void {
  let taken = 0;
  for (const client of clients) {
    const size = unfinishedOf(client);
    if (size < worthCounting) continue;
    if (taken + size > most) client.terminate();
    else taken += size;
  }
}

/** Stands under inner names of the package, so a test looks whether they still count. */
function unfinishedOf(client: WebSocket): number {
  const { _receiver } = client as unknown as {
    _receiver: { _bufferedBytes: number; _messageLength: number };
  };
  return _receiver._bufferedBytes + _receiver._messageLength;
}
