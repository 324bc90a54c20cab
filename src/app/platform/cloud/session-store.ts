import { Service } from '@angular/core';
import { Preferences } from '@capacitor/preferences';
import type { SignedIn } from '#domain/cloud/protocol';

const key = 'session';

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
