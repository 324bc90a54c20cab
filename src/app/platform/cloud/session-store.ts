import { Service } from '@angular/core';
import type { SignedIn } from '#domain/cloud/protocol';
import { Preferences } from '../storage/preferences.ts';
import { newId } from './new-id.ts';

const key = 'session';
/** Where the web implementation of Preferences keeps the session. All tabs of a browser share it. */
const WEB_STORAGE_KEY = `CapacitorStorage.${key}`;

/** Persists the signed-in user's session across app launches. */
@Service()
export class SessionStore {
  async read(): Promise<SignedIn | undefined> {
    const { value } = await Preferences.get({ key });
    return value ? (JSON.parse(value) as SignedIn) : undefined;
  }

  async write(signedIn: SignedIn | undefined): Promise<void> {
    if (signedIn) await Preferences.set({ key, value: JSON.stringify(signedIn) });
    else await Preferences.remove({ key });
  }
}

const DEVICE_KEY = 'device';

/**
 * A secret by which the server recognizes this device at the next sign-in. Preferences would lose it, because they are
 * cleared at the sign-out.
 */
export function readDeviceId(): string {
  const stored = localStorage.getItem(DEVICE_KEY);
  if (stored) return stored;
  const created = newId();
  try {
    localStorage.setItem(DEVICE_KEY, created);
  } catch {
    // The storage is full. The device is treated as a new one.
  }
  return created;
}

/** Calls the listener when another browser tab signs in or out. */
export function listenToOtherTabs(listener: (isSignedIn: boolean) => void): void {
  addEventListener('storage', ({ key }) => {
    // A suspended tab gets the events late, so the value of the event can be outdated.
    if (key === WEB_STORAGE_KEY) listener(localStorage.getItem(WEB_STORAGE_KEY) !== null);
  });
}

/** Runs a task while no other browser tab runs one. A tab that is closed gives way. */
export async function takeTurnsWithOtherTabs<T>(task: () => Promise<T>): Promise<T> {
  // Not available on an insecure page.
  if (!('locks' in navigator)) return task();
  return navigator.locks.request('sign-in', task);
}
