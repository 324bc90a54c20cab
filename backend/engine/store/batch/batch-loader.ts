import { setImmediate as yieldToEventLoop } from 'node:timers/promises';

type BulkLoad<Value> = (keys: readonly string[]) => Promise<(key: string) => Value>;

/** Caches values by key, and loads all keys requested in the same event loop turn with one query. */
export class BatchLoader<Value> {
  private readonly bulkLoad: BulkLoad<Value>;
  private readonly cache = new Map<string, Promise<Value>>();
  private pending?: { keys: string[]; result: ReturnType<BulkLoad<Value>> };

  constructor(bulkLoad: BulkLoad<Value>) {
    this.bulkLoad = bulkLoad;
  }

  get(key: string): Promise<Value> {
    const value = this.cache.get(key) ?? this.loadUncached(key);
    this.cache.set(key, value);
    return value;
  }

  set(key: string, value: Value): void {
    this.cache.set(key, Promise.resolve(value));
  }

  /** Caches the value, unless the key has one already, which may be newer. */
  add(key: string, value: Value): void {
    if (!this.cache.has(key)) this.set(key, value);
  }

  async loadUncached(key: string): Promise<Value> {
    const { keys, result } = (this.pending ??= this.scheduleLoad());
    keys.push(key);
    return (await result)(key);
  }

  private scheduleLoad() {
    const keys: string[] = [];
    const result = yieldToEventLoop().then(() => {
      this.pending = undefined;
      return this.bulkLoad(keys);
    });
    return { keys, result };
  }
}
