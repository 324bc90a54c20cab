import { isDeepStrictEqual } from 'node:util';
import type { Query } from '#domain/cloud/query';
import { parseFields, type Fields, type StoredRow } from '../serialization.ts';
import type { CommittedWrite } from '../events.ts';
import { fieldOf, mayMatch } from './may-match.ts';

/** What is watched. Watchers with the same question and the same view share one answer. */
export interface AuthorizedQuery {
  collection: string;
  query: Query;
  /** Names what the watcher may see. */
  view: string;
  /** What this view sees of the document's JSON text; undefined when it may not see the document. */
  show(id: string, data: string): string | undefined;
}

/** The JSON text of a LiveNews after its number: it is written once for everybody who shares the answer. */
export type EncodedUpdate = Buffer;

interface Shown {
  version: number;
  data: string;
  place: string;
}

/** The present answer to a question, and who is to be told when it changes. */
export class LiveQuery {
  readonly question: AuthorizedQuery;
  readonly watchers = new Set<(news: EncodedUpdate) => void>();
  /** Watchers, and those who still wait for their first answer. */
  uses = 0;
  isStale = true;
  refreshing?: Promise<void>;
  ids: readonly string[] = [];
  private documents = new Map<string, Shown>();

  constructor(question: AuthorizedQuery) {
    this.question = question;
  }

  get query(): Query {
    return this.question.query;
  }

  /** The documents as this view sees them. */
  get rows(): { id: string; data: string }[] {
    return this.ids.map(id => ({ id, data: this.documents.get(id)!.data }));
  }

  snapshot(): EncodedUpdate {
    return newsText(this.ids, this.rows, true);
  }

  /** Takes a change over without asking the database. False when the document may have moved, come or gone. */
  patch({ id, data, version }: CommittedWrite, fields: Fields): boolean {
    const before = this.documents.get(id);
    if (this.refreshing || !before || !data || !mayMatch(this.query, id, fields)) return false;
    if (this.placeOf(id, fields) !== before.place) return false;
    if (version <= before.version) return true;
    const shown = this.question.show(id, data);
    if (!shown) return false;
    this.documents.set(id, { ...before, version, data: shown });
    if (shown !== before.data) this.tell(undefined, [{ id, data: shown }]);
    return true;
  }

  /** Takes a fresh answer of the database over, and tells what differs. */
  replace(rows: readonly StoredRow[]): void {
    const documents = new Map<string, Shown>();
    const changed: { id: string; data: string }[] = [];
    for (const row of rows) {
      const before = this.documents.get(row.id);
      const now = before?.version === row.version ? before : this.shownFrom(row);
      if (!now) continue;
      documents.set(row.id, now);
      if (now.data !== before?.data) changed.push({ id: row.id, data: now.data });
    }
    const ids = [...documents.keys()];
    const moved = !isDeepStrictEqual(ids, this.ids);
    this.ids = ids;
    this.documents = documents;
    if (moved || changed.length) this.tell(moved ? ids : undefined, changed);
  }

  private shownFrom({ id, data, version }: StoredRow): Shown | undefined {
    const shown = this.question.show(id, data);
    return shown === undefined
      ? undefined
      : { version, data: shown, place: this.placeOf(id, parseFields(data)) };
  }

  private tell(ids: readonly string[] | undefined, changed: readonly { id: string; data: string }[]): void {
    if (!this.watchers.size) return;
    const news = newsText(ids, changed);
    for (const watcher of this.watchers) watcher(news);
  }

  /** What decides where a document stands in the answer, beyond the equalities that mayMatch looks at. */
  private placeOf(id: string, fields: Fields): string {
    const { where = [], orderBy } = this.query;
    const ranges = where.filter(([, comparison]) => /[<>]/.test(comparison));
    return JSON.stringify([orderBy, ...ranges].map(part => part && fieldOf(id, fields, part[0])));
  }
}

function newsText(
  ids: readonly string[] | undefined,
  documents: readonly { id: string; data: string }[],
  whole = false,
): EncodedUpdate {
  const docs = documents.map(({ id, data }) => `${JSON.stringify(id)}:${data}`).join();
  const list = ids ? `"ids":${JSON.stringify(ids)},` : '';
  return Buffer.from(`${list}"docs":{${docs}}${whole ? ',"whole":true' : ''}}`);
}

/** For a watcher who may see nothing of it any more. */
export const emptySnapshot = newsText([], [], true);
