import { fieldOp } from '#domain/cloud/values';
import type { AnyPath } from '#domain/cloud/document-types';
import { onWrite } from '#backend/engine/store/trigger';

/** Maintains the number of documents matching `pattern` at `path`, for screens that cannot load them all. */
const countDocuments = (path: string, pattern: string) =>
  onWrite(pattern, async ({ before, after: document }, tx) => {
    const delta = Number(!!document) - Number(!!before);
    if (delta) await tx.merge(path as AnyPath, { count: fieldOp.increment(delta) });
  });

export const countUsers = countDocuments('analytics/users', 'users/{uid}');
export const countProducts = countDocuments('analytics/products', 'products/{id}');
