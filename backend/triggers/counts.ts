import { change } from '#domain/cloud/values';
import { after } from './trigger.ts';

/** How many there are, for screens that cannot read them all. */
const countedIn = (path: string, pattern: string) =>
  after(pattern, async ({ before, after: document }, tx) => {
    const more = Number(!!document) - Number(!!before);
    if (more) await tx.merge(path, { count: change.by(more) });
  });

export const countPeople = countedIn('analytics/users', 'users/{uid}');
export const countProducts = countedIn('analytics/products', 'products/{id}');
