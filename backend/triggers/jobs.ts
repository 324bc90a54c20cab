import type { Backend } from '../backend.ts';
import { tellWhoWaits } from './back-in-stock.ts';
import { forgetPerson } from './forget-person.ts';
import type { Job } from './job.ts';
import { orderNotPaid } from './order-not-paid.ts';
import { markProductsOfSeller } from './sellers.ts';

/** All slow work that transactions leave for later, by its name. */
export const jobs: readonly Job<Backend>[] = [forgetPerson, markProductsOfSeller, orderNotPaid, tellWhoWaits];
