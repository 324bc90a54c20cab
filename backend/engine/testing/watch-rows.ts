import type { Query } from '#domain/cloud/query';
import { fromWire, toWire, type WithId } from '#domain/cloud/values';
import type { QueryOn, RecordIn } from '#domain/cloud/document-types';
import type { DocumentStore } from '../store/store.ts';
import { toDocument } from '../store/serialization.ts';

/** Calls the listener with the current result and after every change. Returns the unsubscribe function. */
export function watchRows<Collection extends string>(
  store: DocumentStore,
  collection: Collection,
  query: QueryOn<Collection>,
  listener: (rows: WithId<RecordIn<Collection>>[]) => void,
): () => void {
  const authorized = {
    collection,
    query: fromWire(toWire(query)) as Query,
    view: 'backend',
    project: (_: string, data: string) => data,
  };
  const watch = store.live.watch(authorized, () =>
    listener(watch.liveQuery.rows.map(row => toDocument<RecordIn<Collection>>(row))),
  );
  return watch.stop;
}
