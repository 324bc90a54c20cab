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

/** By pattern: 'products/{id}' for a whole collection, 'settings/store' for one document. */
export type RulesTable = Readonly<Record<string, Rules<any, any>>>;

interface Entry {
  rules: Rules<Fields, unknown>;
  idsIn(path: string): readonly string[] | undefined;
}

/** Stands between callers and the store: says what they may ask, what they see of it, and what they may write. */
export class AccessControl {
  private readonly entries: readonly Entry[];

  constructor(table: RulesTable) {
    this.entries = Object.entries(table).map(([pattern, rules]) => ({ rules, idsIn: pathPattern(pattern) }));
    for (const pattern of Object.keys(table))
      if (this.entries.filter(({ idsIn }) => idsIn(pattern)).length > 1)
        // A list of the collection would show the document by the rules of the others.
        throw new Error(`${pattern} has rules of its own and those of its collection`);
  }

  /** The question as this caller may ask it. */
  authorizeQuery(caller: Caller, collection: string, query: Query): AuthorizedQuery {
    validateQuery(query);
    const one = query.where?.find(([field, comparison]) => field === '$id' && comparison === '==');
    const path = `${collection}/${one ? one[2] : '{}'}`;
    const entry = this.find(path);
    const view = entry?.rules.view?.(caller, entry.idsIn(path)!);
    if (!entry || view === undefined) throw new ApiError('denied', `${collection} is not for you`);
    const { rules } = entry;

    const asked = [...(query.where ?? []), ...(query.orderBy ? [query.orderBy] : [])].map(([field]) => field);
    for (const hidden of rules.hiddenFields?.(view) ?? [])
      if (asked.some(field => isWithin(field, hidden) || isWithin(hidden, field)))
        throw new ApiError('denied', `${hidden} is not for you`);
    const askable = rules.queryableFields?.(view);
    if (askable && !asked.every(field => field === '$id' || askable.some(shown => isWithin(field, shown))))
      throw new ApiError('denied', `Only ${askable.join(', ')} can be asked about`);

    return {
      collection,
      query: { ...query, where: [...(query.where ?? []), ...(rules.scope?.(view, query) ?? [])] },
      view: JSON.stringify(view),
      show: (id, data) => shown(rules, view, id, data),
    };
  }

  /** Judges what this caller writes. */
  writeGuard(caller: Caller): WriteGuard {
    return async (change, tx) => {
      const deed = change.after ? (change.before ? 'update' : 'create') : 'delete';
      const entry = this.find(change.path);
      const rule = entry?.rules[deed] as Rule | undefined;
      if (rule && !change.before && !change.after) return; // gone already

      const isRepeated = isDeepStrictEqual(change.before, change.after);
      const judged = { ...change, ids: entry?.idsIn(change.path) ?? [] };
      if (await rule?.(caller, judged, tx)) change.after = judged.after;
      // Screens repeat their requests. Who sees the whole record learns nothing new by that.
      else if (!isRepeated || !(await this.seesWhole(caller, change, tx)))
        throw new ApiError('denied', `You may not ${deed} ${change.path}`);
    };
  }

  private async seesWhole(
    caller: Caller,
    { path, before }: Change<Fields>,
    tx: Transaction,
  ): Promise<boolean> {
    const { collection, id } = parsePath(path);
    const question = this.authorizeQuery(caller, collection, byId(id));
    if (!(await tx.list(collection, question.query)).length) return false;
    const shown = question.show(id, JSON.stringify(before));
    return shown !== undefined && isDeepStrictEqual(parseFields(shown), before);
  }

  private find(path: string): Entry | undefined {
    return this.entries.find(({ idsIn }) => idsIn(path));
  }
}

export const byId = (id: string): Query => ({ where: [['$id', '==', id]] });

type Rule = (caller: Caller, change: Change<Fields>, tx: Transaction) => boolean | Promise<boolean>;

/** 'payment.mode' lies within 'payment'. */
const isWithin = (field: string, outer: string) => `${field}.`.startsWith(`${outer}.`);

function shown(
  { project: show }: Rules<Fields, unknown>,
  view: unknown,
  id: string,
  data: string,
): string | undefined {
  if (!show) return data;
  const fields = parseFields(data);
  const record = show({ ...fields, id }, view);
  if (!record) return undefined;
  // Some records hold a field of that name themselves.
  const { id: _, ...others } = record;
  return JSON.stringify(toWire(Object.hasOwn(fields, 'id') ? { ...others, id: fields['id'] } : others));
}
