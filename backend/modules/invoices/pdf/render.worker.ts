import { parentPort } from 'node:worker_threads';
import type { Invoice } from '../invoice.ts';
import { renderInvoice } from './render-invoice.ts';

// A rejection is left unhandled on purpose: it reaches the main thread as the worker's error event.
parentPort?.on('message', (invoice: Invoice) => {
  void renderInvoice(invoice).then(pdf => parentPort?.postMessage(pdf));
});
