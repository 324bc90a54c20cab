import { fieldOp } from '#domain/cloud/values';
import { onWrite } from '#backend/engine/store/trigger';

/** Maintains the number of documents matching `pattern` at `path`, for screens that cannot load them all. */
const countDocuments = (path: 'analytics/users' | 'analytics/products', pattern: string) =>
  onWrite(pattern, async ({ before, after: document }, tx) => {
    const delta = Number(!!document) - Number(!!before);
    if (delta) await tx.merge(path, { count: fieldOp.increment(delta) });
  });

export const countUsers = countDocuments('analytics/users', 'users/{uid}');
export const countProducts = countDocuments('analytics/products', 'products/{id}');
