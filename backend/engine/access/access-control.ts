import { isDeepStrictEqual } from 'node:util';
import type { Query } from '#domain/cloud/query';
import { ApiError } from '#domain/cloud/api-error';
import { toWire } from '#domain/cloud/values';
import type { Caller } from './caller.ts';
import type { Change } from '../store/change.ts';
import { validateQuery } from '../store/validate-query.ts';
import type { AuthorizedQuery } from '../store/live/live-query.ts';
import { pathPattern, parsePath } from '../store/path.ts';
import type { Rules } from './rules.ts';
import { parseFields, type Fields } from '../store/serialization.ts';
import type { WriteGuard, Transaction } from '../store/transaction.ts';

/** Rules by path pattern: 'products/{id}' for a whole collection, 'settings/store' for one document. */
// eslint-disable-next-line @typescript-eslint/no-explicit-any -- each entry has its own document and view types
export type RulesTable = Readonly<Record<string, Rules<any, any>>>;

interface Entry {
  rules: Rules<Fields, unknown>;
  matchPath(path: string): readonly string[] | undefined;
}

/** Applies the access rules: which queries a caller can run, which fields they see and what they can write. */
export class AccessControl {
  private readonly entries: readonly Entry[];

  constructor(table: RulesTable) {
    this.entries = Object.entries(table).map(([pattern, rules]) => ({
      rules,
      matchPath: pathPattern(pattern),
    }));
    for (const pattern of Object.keys(table))
      if (this.entries.filter(({ matchPath }) => matchPath(pattern)).length > 1)
        // A query on the collection would return the document under the collection's rules.
        throw new Error(`${pattern} has rules of its own and also matches its collection's rules`);
  }

  /** Validates the query and adds the caller's scope and projection. Throws if the caller is not allowed to run it. */
  authorizeQuery(caller: Caller, collection: string, query: Query): AuthorizedQuery {
    validateQuery(query);
    const idFilter = query.where?.find(([field, operator]) => field === '$id' && operator === '==');
    const path = `${collection}/${typeof idFilter?.[2] === 'string' ? idFilter[2] : '{}'}`;
    const entry = this.find(path);
    const view = entry?.rules.view?.(caller, entry.matchPath(path)!);
    if (!entry || view === undefined) throw new ApiError('denied', `Access to ${collection} is denied`);
    const { rules } = entry;

    const queriedFields = [...(query.where ?? []), ...(query.orderBy ? [query.orderBy] : [])].map(
      ([field]) => field,
    );
    for (const hidden of rules.hiddenFields?.(view) ?? [])
      if (queriedFields.some(field => isWithin(field, hidden) || isWithin(hidden, field)))
        throw new ApiError('denied', `The field ${hidden} cannot be queried`);
    const queryableFields = rules.queryableFields?.(view);
    if (
      queryableFields &&
      !queriedFields.every(
        field => field === '$id' || queryableFields.some(allowed => isWithin(field, allowed)),
      )
    )
      throw new ApiError('denied', `Only ${queryableFields.join(', ')} can be queried`);

    return {
      collection,
      query: { ...query, where: [...(query.where ?? []), ...(rules.scope?.(view, query) ?? [])] },
      view: JSON.stringify(view),
      project: (id, data) => projectDocument(rules, view, id, data),
    };
  }

  /** Returns the guard that authorizes each of this caller's writes. */
  writeGuard(caller: Caller): WriteGuard {
    return async (change, tx) => {
      const operation = change.after ? (change.before ? 'update' : 'create') : 'delete';
      const entry = this.find(change.path);
      const rule = entry?.rules[operation] as Rule | undefined;
      if (rule && !change.before && !change.after) return; // Already deleted.

      const isNoOp = isDeepStrictEqual(change.before, change.after);
      const checkedChange = { ...change, ids: entry?.matchPath(change.path) ?? [] };
      if (await rule?.(caller, checkedChange, tx)) change.after = checkedChange.after;
      // Clients repeat requests. Allowing a no-op write leaks nothing to a caller who can read the whole document.
      else if (!isNoOp || !(await this.canReadAllFields(caller, change, tx)))
        throw new ApiError('denied', `You may not ${operation} ${change.path}`);
    };
  }

  private async canReadAllFields(
    caller: Caller,
    { path, before }: Change<Fields>,
    tx: Transaction,
  ): Promise<boolean> {
    const { collection, id } = parsePath(path);
    const authorized = this.authorizeQuery(caller, collection, byId(id));
    if (!(await tx.list(collection, authorized.query)).length) return false;
    const projected = authorized.project(id, JSON.stringify(before));
    return projected !== undefined && isDeepStrictEqual(parseFields(projected), before);
  }

  private find(path: string): Entry | undefined {
    return this.entries.find(({ matchPath }) => matchPath(path));
  }
}

export const byId = (id: string): Query => ({ where: [['$id', '==', id]] });

type Rule = (caller: Caller, change: Change<Fields>, tx: Transaction) => boolean | Promise<boolean>;

/** Whether `field` is `outer` or nested in it, as 'payment.mode' is in 'payment'. */
const isWithin = (field: string, outer: string) => `${field}.`.startsWith(`${outer}.`);

/** Returns the document's JSON as the view sees it, or undefined if the view cannot see it. */
function projectDocument(
  { project }: Rules<Fields, unknown>,
  view: unknown,
  id: string,
  data: string,
): string | undefined {
  if (!project) return data;
  const fields = parseFields(data);
  const record = project({ ...fields, id }, view);
  if (!record) return undefined;
  // Some documents store an `id` field of their own, which must be preserved.
  const { id: _, ...others } = record;
  return JSON.stringify(toWire(Object.hasOwn(fields, 'id') ? { ...others, id: fields['id'] } : others));
}
