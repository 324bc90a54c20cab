import { effect, signal, type Signal } from '@angular/core';

/**
 * An async `computed`: `vendor = asyncComputed(() => this.vendors.getVendorData(this.vendorId()))`. Runs `load` again
 * when a signal read before its first await changes. Undefined while loading, and when `load` returns no promise; a loaded
 * 0, '' or false stays what it is.
 * Use Angular's `resource` where the screen shows a failure or offers to reload.
 */
export function asyncComputed<Result>(
  load: () => Promise<Result> | '' | undefined,
): Signal<Result | undefined> {
  const result = signal<Result | undefined>(undefined);
  effect(onCleanup => {
    let isLatest = true;
    onCleanup(() => (isLatest = false));
    const loading = load() || undefined;
    result.set(undefined);
    void loading?.then(value => {
      if (isLatest) result.set(value);
    });
  });
  return result;
}
