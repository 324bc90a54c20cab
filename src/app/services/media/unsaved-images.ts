import { inject, Service } from '@angular/core';
import { ErrorLog } from '#app/platform/log/error-log';
import { LocalStore } from '#app/platform/storage/local-store';
import type { StoredValues } from '#app/platform/storage/stored-values';

type ImagesByMessage = StoredValues['unsavedImages'];

/** Browsers allow about 5 million characters in total, and the rest of the app needs its share. */
const MAX_STORED_CHARACTERS = 2_500_000;

/** Keeps the images of unpublished messages on the device, so that an upload can be retried after a restart. */
@Service()
export class UnsavedImages {
  private readonly errors = inject(ErrorLog);
  private readonly store = inject(LocalStore);
  private lastUpdate: Promise<unknown> = Promise.resolve();

  async get(messageId: string): Promise<readonly string[] | undefined> {
    await this.lastUpdate;
    return (await this.store.get('unsavedImages'))?.[messageId];
  }

  /** Images that do not fit are not stored. Their message can then be retried only until the app closes. */
  add(messageId: string, images: readonly string[]): void {
    this.update(stored => {
      const all = { ...stored, [messageId]: images };
      const candidates = [all, { [messageId]: images }];
      return (
        candidates.find(candidate => JSON.stringify(candidate).length <= MAX_STORED_CHARACTERS) ?? stored
      );
    });
  }

  remove(messageId: string): void {
    this.update(({ [messageId]: _removed, ...others }) => others);
  }

  /** Updates run one at a time, because each rewrites the whole map. */
  private update(change: (stored: ImagesByMessage) => ImagesByMessage): void {
    this.lastUpdate = this.lastUpdate.then(() =>
      this.errors.guard('media-service:unsavedImages', async () =>
        this.store.set('unsavedImages', change((await this.store.get('unsavedImages')) ?? {})),
      ),
    );
  }
}
