import { Service } from '@angular/core';
import { fromWire, toWire } from '#domain/cloud/values';
import { Preferences } from './preferences.ts';
import type { StoredValues } from './stored-values.ts';

type Key = keyof StoredValues;

/** Typed key-value storage on the device. Timestamps are restored as dates. */
@Service()
export class LocalStore {
  async get<K extends Key>(key: K): Promise<StoredValues[K] | undefined> {
    const { value } = await Preferences.get({ key });
    return value === null ? undefined : (fromWire(JSON.parse(value)) as StoredValues[K]);
  }

  set<K extends Key>(key: K, value: StoredValues[K]): Promise<void> {
    return Preferences.set({ key, value: JSON.stringify(toWire(value)) });
  }

  remove(key: Key): Promise<void> {
    return Preferences.remove({ key });
  }

  /** Removes all keys except the given ones. */
  async keepOnly(...kept: Key[]): Promise<void> {
    const { keys } = await Preferences.keys();
    await Promise.all((keys as Key[]).filter(key => !kept.includes(key)).map(key => this.remove(key)));
  }
}
