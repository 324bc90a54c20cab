/** Stores bytes under keys whose segments are separated by slashes. */
export interface ObjectStore {
  put(key: string, content: Buffer): Promise<void>;
  /** Returns undefined for a missing key. Throws if the store cannot be read. */
  get(key: string): Promise<Buffer | undefined>;
  /** Deletes the key and every key below it. */
  remove(key: string): Promise<void>;
  /** Rejects if so many more bytes would fill the disk that the shop's database is on. Missing if it is on none. */
  assertSpace?(bytes: number): Promise<void>;
}
