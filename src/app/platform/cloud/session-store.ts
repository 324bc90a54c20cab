import { Service } from '@angular/core';
import { Preferences } from '@capacitor/preferences';
import type { SignedIn } from '#domain/cloud/protocol';

const key = 'session';

/** Who is signed in on this phone, over launches. */
@Service()
export class SessionStore {
  async read(): Promise<SignedIn | undefined> {
    const { value } = await Preferences.get({ key });
    return value ? (JSON.parse(value) as SignedIn) : undefined;
  }

  async write(person: SignedIn | undefined): Promise<void> {
    if (person) await Preferences.set({ key, value: JSON.stringify(person) });
    else await Preferences.remove({ key });
  }
}
