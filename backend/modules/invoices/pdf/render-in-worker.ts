import { on } from 'node:events';
import { Worker } from 'node:worker_threads';
import { Semaphore } from '#backend/lib/semaphore';
import type { Invoice } from '../invoice.ts';

const semaphore = new Semaphore(1);
let idleWorker: Worker | undefined;

/** Renders a PDF in a worker thread, because the layout would block all requests for tens of milliseconds. */
export function renderInWorker(invoice: Invoice): Promise<Buffer> {
  return semaphore.run(async () => {
    const worker = idleWorker ?? new Worker(new URL('./render.worker.ts', import.meta.url), { execArgv: [] });
    // An error ends the worker, so it is reused only after a success.
    idleWorker = undefined;
    worker.postMessage(invoice);
    const pdf = await receivePdf(worker);
    worker.unref();
    idleWorker = worker;
    return pdf;
  });
}

/** Skips the messages with which Node reports the worker's files in watch mode, as in `npm run dev`. */
async function receivePdf(worker: Worker): Promise<Buffer> {
  for await (const [message] of on(worker, 'message', { close: ['exit'] }) as AsyncIterable<[unknown]>)
    if (message instanceof Uint8Array) return Buffer.from(message);
  throw new Error('The worker has ended without a PDF');
}
