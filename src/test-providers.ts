import { DestroyRef, inject, type Provider } from '@angular/core';
import { provideRouter } from '@angular/router';
import { provideTranslateService } from '@ngx-translate/core';
import { SessionStore } from '#app/platform/cloud/session-store';
import { provideIonic } from '#app/platform/ionic';
import { LocalStore } from '#app/platform/storage/local-store';

/**
 * Provides a store that ignores writes once its test has ended. Otherwise a request that was still in flight
 * could write into the localStorage of the next test.
 */
function provideTestStore<T extends object>(type: new () => T, ...writeMethods: (keyof T)[]): Provider {
  return {
    provide: type,
    useFactory: () => {
      const store = new type();
      inject(DestroyRef).onDestroy(() => {
        for (const method of writeMethods) Object.assign(store, { [method]: async () => undefined });
      });
      return store;
    },
  };
}

export default [
  provideIonic({ mode: 'md', useSetInputAPI: true }),
  provideRouter([]),
  provideTranslateService(),
  provideTestStore(LocalStore, 'set', 'remove'),
  provideTestStore(SessionStore, 'write'),
];
