import { Service } from '@angular/core';
import type { SignedIn } from '#domain/cloud/protocol';
import { Preferences } from '../storage/preferences.ts';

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
 * The token by which the server recognizes this device after a sign-out. Preferences would lose it, because they are cleared
 * then.
 */
export const readDeviceToken = (): string | null => localStorage.getItem(DEVICE_KEY);

export function writeDeviceToken(token: string): void {
  try {
    localStorage.setItem(DEVICE_KEY, token);
  } catch {
    // The storage is full. The device is treated as a new one.
  }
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
