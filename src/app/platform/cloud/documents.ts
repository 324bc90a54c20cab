import { inject, Service } from '@angular/core';
import { MAX_DOCUMENT_BYTES, type StoredDocument, type Write } from '#domain/cloud/protocol';
import type { Query } from '#domain/cloud/query';
import { ApiError } from '#domain/cloud/api-error';
import { toWire, type WithId } from '#domain/cloud/values';
import { ErrorLog } from '../log/error-log.ts';
import { Connection } from './connection.ts';
import { LiveQueries, type LiveSubscription } from './live-queries.ts';
import { newId } from './new-id.ts';
import { sizeInBytes } from './size-in-bytes.ts';

const listed = <T>({ id, data }: StoredDocument) => ({ ...data, id }) as WithId<T>;

/** The shop's records, as the person who is signed in may see and change them. Failures are `Refused`. */
@Service()
export class Documents {
  private readonly connection = inject(Connection);
  private readonly liveQueries = inject(LiveQueries);
  private readonly errors = inject(ErrorLog);

  /** `patience`: milliseconds that the backend may take. */
  async read<T>(path: string, patience?: number): Promise<WithId<T> | undefined> {
    const found = await this.connection.ask<StoredDocument | null>({ do: 'read', path }, patience);
    return found ? listed(found) : undefined;
  }

  /** The fields alone, for a record that has one named `id`. */
  async readFields<T>(path: string): Promise<T | undefined> {
    const found = await this.connection.ask<StoredDocument | null>({ do: 'read', path });
    return (found?.data ?? undefined) as T | undefined;
  }

  async list<T>(collection: string, query: Query = {}): Promise<WithId<T>[]> {
    const found = await this.connection.ask<StoredDocument[]>({ do: 'list', collection, query });
    return found.map(listed<T>);
  }

  /**
   * Tells the whole list at once and after every change, over lost connections too. Who wants to know of a refusal
   * gives `refused`; it is logged otherwise.
   */
  watch<T>(
    collection: string,
    query: Query,
    news: (rows: WithId<T>[]) => void,
    refused: (why: ApiError) => void = why => this.errors.log(why, `documents:live ${collection}`),
  ): LiveSubscription {
    return this.liveQueries.open(collection, query, { news: rows => news(rows as WithId<T>[]), refused });
  }

  /** A live list that answers a request: `answered` with the first news, or failed when there will be none. */
  follow<T>(
    collection: string,
    query: Query,
    news: (rows: WithId<T>[]) => void,
  ): LiveSubscription & { answered: Promise<void> } {
    let live!: LiveSubscription;
    const answered = new Promise<void>((done, refused) => {
      const tell = (rows: WithId<T>[]) => {
        done();
        news(rows);
      };
      live = this.watch<T>(collection, query, tell, refused);
    });
    return { ...live, answered };
  }

  watchOne<T>(
    path: string,
    news: (record: WithId<T> | undefined) => void,
    refused?: (why: ApiError) => void,
  ): LiveSubscription {
    const slash = path.lastIndexOf('/');
    const itself: Query = { where: [['$id', '==', path.slice(slash + 1)]] };
    return this.watch<T>(path.slice(0, slash), itself, ([record]) => news(record), refused);
  }

  newId(): string {
    return newId();
  }

  async add(collection: string, data: object): Promise<string> {
    const id = newId();
    await this.set(`${collection}/${id}`, data);
    return id;
  }

  set(path: string, data: object): Promise<void> {
    return this.batch([{ kind: 'set', path, data }]);
  }

  merge(path: string, data: object): Promise<void> {
    return this.batch([{ kind: 'merge', path, data }]);
  }

  /** Fails when the document is missing. Fields of inner records are named with dots. */
  update(path: string, fields: Record<string, unknown>): Promise<void> {
    return this.batch([{ kind: 'update', path, data: fields }]);
  }

  delete(path: string): Promise<void> {
    return this.batch([{ kind: 'delete', path }]);
  }

  async batch(writes: readonly Write[]): Promise<void> {
    for (const write of writes) {
      if (write.kind !== 'delete' && sizeInBytes(JSON.stringify(toWire(write.data))) > MAX_DOCUMENT_BYTES)
        throw new ApiError('too-large');
    }
    await this.connection.ask({ do: 'write', writeId: newId(), writes });
  }
}
