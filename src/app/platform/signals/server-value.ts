import { computed, signal, type CreateSignalOptions, type Signal, type WritableSignal } from '@angular/core';

/** What a server can answer. Undefined is left to mean that it has not answered yet. */
type Answer = object | string | number | boolean | null;

/**
 * A signal for something that only the server knows. It has no initial value: undefined means "not known yet", never
 * "none", "off" or 0, so that nobody acts on a guess. Derive other values from it with `whenKnown`.
 */
export const serverValue = <Value extends Answer>(
  options?: CreateSignalOptions<Value | undefined>,
): WritableSignal<Value | undefined> => signal<Value | undefined>(undefined, options);

/** A `computed` of a value from the server, which stays undefined until that value is known. */
export const whenKnown = <Value extends Answer, Result>(
  value: Signal<Value | undefined>,
  derive: (value: Value) => Result,
): Signal<Result | undefined> =>
  computed(() => {
    const known = value();
    return known === undefined ? undefined : derive(known);
  });
