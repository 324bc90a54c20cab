import { setImmediate as breathe } from 'node:timers/promises';
import { Semaphore } from '#backend/lib/semaphore';
import type { Database } from '../../database/database.ts';
import { findRows } from '../rows.ts';
import { parseFields } from '../serialization.ts';
import type { CommittedWrite } from '../events.ts';
import { QueryIndex } from './query-index.ts';
import { LiveQuery, type EncodedUpdate, type AuthorizedQuery } from './live-query.ts';
import { mayMatch } from './may-match.ts';

export interface Watch {
  readonly answer: LiveQuery;
  /** Resolves after the watcher was told the whole answer for the first time. */
  readonly opened: Promise<void>;
  stop(): void;
}

/** Keeps everybody's lists up to date: after a write it finds the answers that may differ, and asks for those anew. */
export class LiveQueries {
  private readonly database: Database;
  private readonly shared = new Map<string, LiveQuery>();
  private readonly byCollection = new Map<string, QueryIndex>();
  /** By path: the answers in which the document stands. */
  private readonly showing = new Map<string, Set<LiveQuery>>();
  /** Few at a time, so that nobody's request waits behind a storm of changes. */
  private readonly turns = new Semaphore(4);
  private upToDate: Promise<void> = Promise.resolve();

  constructor(database: Database) {
    this.database = database;
  }

  watch(question: AuthorizedQuery, tell: (news: EncodedUpdate) => void): Watch {
    const answer = this.shared.get(queryKey(question)) ?? this.add(question);
    let stopped = false;
    answer.uses++;
    const open = async () => {
      await this.upToDate;
      if (answer.isStale || answer.refreshing) await (answer.refreshing ?? this.refresh(answer));
      if (stopped) return;
      tell(answer.snapshot());
      answer.watchers.add(tell);
    };
    return {
      answer,
      opened: open(),
      stop: () => {
        if (stopped) return;
        stopped = true;
        answer.watchers.delete(tell);
        if (--answer.uses === 0) this.remove(answer);
      },
    };
  }

  /** The writer gets his answer first. */
  written(documents: readonly CommittedWrite[]): void {
    this.upToDate = breathe().then(() => documents.forEach(document => this.follow(document)));
  }

  /** Something may have been written that nobody told of. */
  missed(): void {
    for (const answer of this.shared.values()) this.refreshLater(answer);
  }

  close(): void {
    this.shared.clear();
  }

  private follow(document: CommittedWrite): void {
    const { collection, id, data } = document;
    const fields = data ? parseFields(data) : {};
    const patched = new Set<LiveQuery>();
    for (const answer of this.showing.get(`${collection}/${id}`) ?? [])
      if (answer.patch(document, fields)) patched.add(answer);
      else this.refreshLater(answer);
    if (!data) return;
    for (const answer of this.byCollection.get(collection)?.candidatesFor(id, fields) ?? [])
      if (!patched.has(answer) && mayMatch(answer.query, id, fields)) this.refreshLater(answer);
  }

  private refreshLater(answer: LiveQuery): void {
    this.refresh(answer).catch(error => {
      if (!this.isWatched(answer)) return;
      console.error(`A live list of ${answer.question.collection} has to wait:`, error);
      setTimeout(() => this.isWatched(answer) && this.refreshLater(answer), 1000).unref();
    });
  }

  private refresh(answer: LiveQuery): Promise<void> {
    answer.isStale = true;
    return (answer.refreshing ??= this.ask(answer));
  }

  private async ask(answer: LiveQuery): Promise<void> {
    const { collection, query } = answer.question;
    try {
      await null; // Several changes of one transaction make one question.
      while (answer.isStale) {
        answer.isStale = false;
        const rows = await this.turns.run(() => findRows(this.database, collection, query));
        if (this.isWatched(answer)) this.takeOver(answer, rows);
      }
    } catch (error) {
      answer.isStale = true;
      throw error;
    } finally {
      answer.refreshing = undefined;
    }
  }

  private takeOver(answer: LiveQuery, rows: Parameters<LiveQuery['replace']>[0]): void {
    const before = new Set(answer.ids);
    answer.replace(rows);
    for (const id of answer.ids) if (!before.delete(id)) this.show(answer, id);
    for (const id of before) this.hide(answer, id);
  }

  private show(answer: LiveQuery, id: string): void {
    const path = `${answer.question.collection}/${id}`;
    this.showing.set(path, (this.showing.get(path) ?? new Set()).add(answer));
  }

  private hide(answer: LiveQuery, id: string): void {
    const path = `${answer.question.collection}/${id}`;
    const answers = this.showing.get(path);
    answers?.delete(answer);
    if (!answers?.size) this.showing.delete(path);
  }

  private isWatched(answer: LiveQuery): boolean {
    return this.shared.get(queryKey(answer.question)) === answer;
  }

  private add(question: AuthorizedQuery): LiveQuery {
    const answer = new LiveQuery(question);
    const { collection } = question;
    this.shared.set(queryKey(question), answer);
    if (!this.byCollection.has(collection)) this.byCollection.set(collection, new QueryIndex());
    this.byCollection.get(collection)!.add(answer);
    return answer;
  }

  private remove(answer: LiveQuery): void {
    const { collection } = answer.question;
    this.shared.delete(queryKey(answer.question));
    const buckets = this.byCollection.get(collection)!;
    buckets.remove(answer);
    if (buckets.isEmpty) this.byCollection.delete(collection);
    for (const id of answer.ids) this.hide(answer, id);
  }
}

/** Equal for questions that have one answer. */
export const queryKey = ({ collection, query, view }: AuthorizedQuery) =>
  JSON.stringify([collection, query, view]);
