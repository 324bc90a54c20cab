import { inject, Service } from '@angular/core';
import { MAX_DOCUMENT_BYTES, type StoredDocument } from '#domain/cloud/protocol';
import type { Query } from '#domain/cloud/query';
import { ApiError } from '#domain/cloud/api-error';
import { toWire, type WithId } from '#domain/cloud/values';
import type { Merged, QueryOn, RecordAt, RecordIn, Stored, Update } from '#domain/cloud/document-types';
import type {} from '#domain/records'; // adds the records to the types above
import { ErrorLog } from '../log/error-log.ts';
import { Connection } from './connection.ts';
import { LiveQueries, type LiveSubscription } from './live-queries.ts';
import { newId } from './new-id.ts';
import { sizeInBytes } from './size-in-bytes.ts';
import { writes, type CheckedWrite } from './writes.ts';

const withId = <T>({ id, data }: StoredDocument) => ({ ...data, id }) as WithId<T>;

/** Reads and writes documents with the current user's access. Failures are `ApiError`s. */
@Service()
export class Documents {
  private readonly connection = inject(Connection);
  private readonly liveQueries = inject(LiveQueries);
  private readonly errors = inject(ErrorLog);

  async read<Path extends string>(
    path: Path,
    timeoutMs?: number,
  ): Promise<WithId<RecordAt<Path>> | undefined> {
    const found = await this.connection.request<StoredDocument | null>({ do: 'read', path }, timeoutMs);
    return found ? withId(found) : undefined;
  }

  /** Returns the fields without the document id, for documents that have their own `id` field. */
  async readFields<Path extends string>(path: Path): Promise<RecordAt<Path> | undefined> {
    const found = await this.connection.request<StoredDocument | null>({ do: 'read', path });
    return (found?.data ?? undefined) as RecordAt<Path> | undefined;
  }

  async list<Collection extends string>(
    collection: Collection,
    query: QueryOn<Collection> = {},
  ): Promise<WithId<RecordIn<Collection>>[]> {
    const found = await this.connection.request<StoredDocument[]>({ do: 'list', collection, query });
    return found.map(withId<RecordIn<Collection>>);
  }

  /**
   * Subscribes to a live query. `onUpdate` gets the full result initially and after every change, across reconnects.
   * Errors go to `onError`, which logs them by default.
   */
  watch<Collection extends string>(
    collection: Collection,
    query: QueryOn<Collection>,
    onUpdate: (rows: WithId<RecordIn<Collection>>[]) => void,
    onError: (error: ApiError) => void = error => this.errors.log(error, `documents:live ${collection}`),
  ): LiveSubscription {
    return this.liveQueries.open(collection, query, {
      onUpdate: rows => onUpdate(rows as WithId<RecordIn<Collection>>[]),
      onError,
    });
  }

  /** Like `watch`, plus a promise that resolves with the first result or rejects if the query fails. */
  watchWithFirstResult<Collection extends string>(
    collection: Collection,
    query: QueryOn<Collection>,
    onUpdate: (rows: WithId<RecordIn<Collection>>[]) => void,
  ): LiveSubscription & { firstResult: Promise<void> } {
    let subscription!: LiveSubscription;
    const firstResult = new Promise<void>((resolve, reject) => {
      const handleUpdate = (rows: WithId<RecordIn<Collection>>[]) => {
        resolve();
        onUpdate(rows);
      };
      subscription = this.watch(collection, query, handleUpdate, reject);
    });
    return { ...subscription, firstResult };
  }

  watchOne<Path extends string>(
    path: Path,
    onUpdate: (record: WithId<RecordAt<Path>> | undefined) => void,
    onError?: (error: ApiError) => void,
  ): LiveSubscription {
    const slash = path.lastIndexOf('/');
    const byId: Query = { where: [['$id', '==', path.slice(slash + 1)]] };
    return this.watch(
      path.slice(0, slash),
      byId,
      ([record]) => onUpdate(record as WithId<RecordAt<Path>> | undefined),
      onError,
    );
  }

  newId(): string {
    return newId();
  }

  async add<Collection extends string>(
    collection: Collection,
    data: Stored<`${Collection}/${string}`>,
  ): Promise<string> {
    const id = newId();
    await this.set(`${collection}/${id}`, data);
    return id;
  }

  set<Path extends string>(path: Path, data: Stored<Path>): Promise<void> {
    return this.batch([writes.set(path, data)]);
  }

  merge<Path extends string>(path: Path, data: Merged<Path>): Promise<void> {
    return this.batch([writes.merge(path, data)]);
  }

  /** Fails if the document is missing. Nested fields use dotted paths. */
  update<Path extends string>(path: Path, fields: Update<Path>, timeoutMs?: number): Promise<void> {
    return this.batch([writes.update(path, fields)], timeoutMs);
  }

  /** Like `update`, but creates a missing document. `merge` would mix the old and the new value of a nested object. */
  updateOrCreate<Path extends string>(path: Path, fields: Update<Path>): Promise<void> {
    return this.batch([writes.merge(path, {} as Merged<Path>), writes.update(path, fields)]);
  }

  delete(path: string, timeoutMs?: number): Promise<void> {
    return this.batch([writes.delete(path)], timeoutMs);
  }

  /** Applies all writes or none. Build them with `writes`. */
  async batch(batch: readonly CheckedWrite[], timeoutMs?: number): Promise<void> {
    for (const write of batch) {
      if (write.kind !== 'delete' && sizeInBytes(JSON.stringify(toWire(write.data))) > MAX_DOCUMENT_BYTES)
        throw new ApiError('too-large');
    }
    await this.connection.request({ do: 'write', writeId: newId(), writes: batch }, timeoutMs);
  }
}
