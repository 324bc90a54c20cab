import { isDeepStrictEqual } from 'node:util';
import type { Write } from '#domain/cloud/protocol';
import type { Query } from '#domain/cloud/query';
import { ApiError } from '#domain/cloud/api-error';
import { toWire } from '#domain/cloud/values';
import { logger, logRepeatableEvent } from '#backend/lib/logger';
import { isSignedIn, type Caller } from './caller.ts';
import type { Change } from '../store/change.ts';
import { validateQuery } from '../store/validate-query.ts';
import type { AuthorizedQuery } from '../store/live/live-query.ts';
import { mayMatch } from '../store/live/may-match.ts';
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
      project: (id, data) => {
        try {
          return projectDocument(rules, view, id, data);
        } catch (error) {
          // One malformed document must not break the list for everyone.
          logger.error(`Hiding ${collection}/${id}, which its access rule cannot read:`, error);
          return undefined;
        }
      },
    };
  }

  /**
   * Returns the guard that authorizes this write. Throws at once, before anything is read, if clients cannot write to
   * the path. Every rejection has the same text, so that it reveals nothing about the stored document.
   */
  writeGuard(caller: Caller, write: Write): WriteGuard {
    const { path } = write;
    parsePath(path);
    const denied = () => new ApiError('denied', `You may not write ${path}`);
    const entry = this.find(path);
    if (!entry || !(entry.rules.create ?? entry.rules.update ?? entry.rules.delete)) throw denied();
    const ids = entry.matchPath(path)!;

    return async (change, tx) => {
      const checked = { ...change, ids };
      const isAllowed = await this.canWrite(caller, write, entry.rules, checked, tx).catch(error => {
        // A rule that trips over malformed data fails closed.
        if (!(error instanceof TypeError)) throw error;
        logRepeatableEvent('access rule failed', { uid: caller.uid, error: error.stack });
        return false;
      });
      if (!isAllowed) throw denied();
      change.after = checked.after;
    };
  }

  /** Throws if a batch has more writes under the same rules than these allow, also if they are in several collections. */
  checkBatchSize(writes: readonly Write[]): void {
    const counts = new Map<Entry | undefined, number>();
    for (const { path } of writes) {
      const entry = this.find(path);
      const count = (counts.get(entry) ?? 0) + 1;
      counts.set(entry, count);
      if (count > (entry?.rules.maxWritesPerBatch ?? Infinity))
        throw new ApiError('too-many', `Too many writes like the one to ${path} at once`);
    }
  }

  private async canWrite(
    caller: Caller,
    write: Write,
    rules: Entry['rules'],
    change: Change<Fields>,
    tx: Transaction,
  ): Promise<boolean> {
    const { path, ids, before, after } = change;
    if (!before && after) return rules.create?.(caller, change, tx) ?? false;
    if (!before) {
      // The document is missing. Only a caller who could read or delete any document at this path may learn that.
      if (write.kind === 'delete' && !rules.delete) return false;
      if (isSignedIn(caller) && this.readAs(caller, path, {})) return true;
      const deletion = { path, ids, before: {}, after: undefined };
      return write.kind === 'delete' && rules.delete!(caller, deletion, tx);
    }
    if (!after) return rules.delete?.(caller, change, tx) ?? false;

    const visible = this.readAs(caller, path, before);
    const isFullyVisible = isDeepStrictEqual(visible, before);
    // Clients repeat requests. A write that changes nothing reveals nothing to a caller who can read every field.
    if (isFullyVisible && isSignedIn(caller) && isDeepStrictEqual(before, after)) return true;
    const writtenFields = getWrittenFields(write);
    if (!visible && !writtenFields.length) return false;
    const isKnown = (name: string) =>
      isFullyVisible ||
      (visible && Object.hasOwn(visible, name) && isDeepStrictEqual(visible[name], before[name]));
    change.blindFields = new Set(writtenFields.filter(name => !isKnown(name)));
    return rules.update?.(caller, change, tx) ?? false;
  }

  /** Returns what the caller would see of these fields at this path, or undefined if they could not read them. */
  private readAs(caller: Caller, path: string, fields: Fields): Fields | undefined {
    const { collection, id } = parsePath(path);
    try {
      const { query } = this.authorizeQuery(caller, collection, byId(id));
      // `mayMatch` is exact for everything but ranges.
      const hasRange = query.where?.some(([, operator]) => /[<>]/.test(operator));
      if (hasRange || !mayMatch(query, id, fields)) return undefined;
      const entry = this.find(path)!;
      const view = entry.rules.view!(caller, entry.matchPath(path)!);
      const projected = projectDocument(entry.rules, view, id, JSON.stringify(fields));
      return projected === undefined ? undefined : parseFields(projected);
    } catch {
      return undefined;
    }
  }

  private find(path: string): Entry | undefined {
    return this.entries.find(({ matchPath }) => matchPath(path));
  }
}

export const byId = (id: string): Query => ({ where: [['$id', '==', id]] });

/** The top-level fields to which the write assigns a value. */
const getWrittenFields = (write: Write): string[] =>
  Object.keys('data' in write ? (write.data as Fields) : {}).map(field =>
    write.kind === 'update' ? field.split('.')[0]! : field,
  );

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
  const whole = { ...fields, id };
  const record = project(whole, view);
  if (record === whole) return data;
  if (!record) return undefined;
  // Some documents store an `id` field of their own, which must be preserved.
  const { id: _, ...others } = record;
  return JSON.stringify(toWire(Object.hasOwn(fields, 'id') ? { ...others, id: fields['id'] } : others));
}
