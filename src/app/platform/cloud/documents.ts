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

const withId = <T>({ id, data }: StoredDocument) => ({ ...data, id }) as WithId<T>;

/** Reads and writes documents with the current user's access. Failures are `ApiError`s. */
@Service()
export class Documents {
  private readonly connection = inject(Connection);
  private readonly liveQueries = inject(LiveQueries);
  private readonly errors = inject(ErrorLog);

  async read<T>(path: string, timeoutMs?: number): Promise<WithId<T> | undefined> {
    const found = await this.connection.request<StoredDocument | null>({ do: 'read', path }, timeoutMs);
    return found ? withId(found) : undefined;
  }

  /** Returns the fields without the document id, for documents that have their own `id` field. */
  async readFields<T>(path: string): Promise<T | undefined> {
    const found = await this.connection.request<StoredDocument | null>({ do: 'read', path });
    return (found?.data ?? undefined) as T | undefined;
  }

  async list<T>(collection: string, query: Query = {}): Promise<WithId<T>[]> {
    const found = await this.connection.request<StoredDocument[]>({ do: 'list', collection, query });
    return found.map(withId<T>);
  }

  /**
   * Subscribes to a live query. `onUpdate` gets the full result initially and after every change, across reconnects.
   * Errors go to `onError`, which logs them by default.
   */
  watch<T>(
    collection: string,
    query: Query,
    onUpdate: (rows: WithId<T>[]) => void,
    onError: (error: ApiError) => void = error => this.errors.log(error, `documents:live ${collection}`),
  ): LiveSubscription {
    return this.liveQueries.open(collection, query, {
      onUpdate: rows => onUpdate(rows as WithId<T>[]),
      onError,
    });
  }

  /** Like `watch`, plus a promise that resolves with the first result or rejects if the query fails. */
  watchWithFirstResult<T>(
    collection: string,
    query: Query,
    onUpdate: (rows: WithId<T>[]) => void,
  ): LiveSubscription & { firstResult: Promise<void> } {
    let subscription!: LiveSubscription;
    const firstResult = new Promise<void>((resolve, reject) => {
      const handleUpdate = (rows: WithId<T>[]) => {
        resolve();
        onUpdate(rows);
      };
      subscription = this.watch<T>(collection, query, handleUpdate, reject);
    });
    return { ...subscription, firstResult };
  }

  watchOne<T>(
    path: string,
    onUpdate: (record: WithId<T> | undefined) => void,
    onError?: (error: ApiError) => void,
  ): LiveSubscription {
    const slash = path.lastIndexOf('/');
    const byId: Query = { where: [['$id', '==', path.slice(slash + 1)]] };
    return this.watch<T>(path.slice(0, slash), byId, ([record]) => onUpdate(record), onError);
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

  /** Fails if the document is missing. Nested fields use dotted paths. */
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
    await this.connection.request({ do: 'write', writeId: newId(), writes });
  }
}
