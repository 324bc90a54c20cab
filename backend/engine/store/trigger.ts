import type { PathOf, RecordAt } from '#domain/cloud/document-types';
import type { Change } from './change.ts';
import { pathPattern } from './path.ts';
import type { Transaction, Trigger } from './transaction.ts';

/**
 * Defines a trigger: `onWrite('orders/{id}', async ({ before, after, ids: [id] }, tx) => …)`. The handler's own
 * writes run triggers too.
 */
export const onWrite = <Pattern extends string>(
  pattern: Pattern,
  handler: (change: Change<RecordAt<Pattern>> & { path: PathOf<Pattern> }, tx: Transaction) => Promise<void>,
): Trigger => ({
  root: pattern.split('/', 1)[0]!,
  match: pathPattern(pattern),
  run: handler as Trigger['run'],
});
