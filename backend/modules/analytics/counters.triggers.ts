import { fieldOp } from '#domain/cloud/values';
import { onWrite } from '#backend/engine/store/trigger';

/** How many there are, for screens that cannot read them all. */
const countedIn = (path: string, pattern: string) =>
  onWrite(pattern, async ({ before, after: document }, tx) => {
    const more = Number(!!document) - Number(!!before);
    if (more) await tx.merge(path, { count: fieldOp.increment(more) });
  });

export const countUsers = countedIn('analytics/users', 'users/{uid}');
export const countProducts = countedIn('analytics/products', 'products/{id}');
