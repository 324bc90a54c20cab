import { createEnvironmentInjector, DestroyRef, EnvironmentInjector, type Provider } from '@angular/core';
import { TestBed } from '@angular/core/testing';

/**
 * Creates an injector for the services of one more client. Angular does not destroy it with its parent, and a client
 * that outlives its test would keep reconnecting, also through the sockets that later tests replace.
 */
export function createClientInjector(providers: Provider[]): EnvironmentInjector {
  const parent = TestBed.inject(EnvironmentInjector);
  const injector = createEnvironmentInjector(providers, parent);
  const unregister = parent.get(DestroyRef).onDestroy(() => injector.destroy());
  injector.get(DestroyRef).onDestroy(unregister);
  return injector;
}
