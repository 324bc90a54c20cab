import { setImmediate as yieldToEventLoop } from 'node:timers/promises';
import type { Client } from './current-client.ts';
import { FairQueue } from './fair-queue.ts';

/**
 * Starts one request in each turn of the event loop. Thousands of tiny ones, or of those that are rejected, would otherwise
 * follow each other without a break. Those who pause between their requests go first.
 */
const starts = new FairQueue({ concurrency: 1, perAccount: 1 });

/** Resolves when the client's next request may start. */
export const requestTurn = (client: Client): Promise<void> =>
  starts.run('', () => yieldToEventLoop(), client);
