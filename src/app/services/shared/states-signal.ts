import { inject, type Signal } from '@angular/core';
import { screenBus } from '#app/bus/screen-bus';
import { Connectivity } from '#app/platform/cloud/connectivity';
import { serverValue } from '#app/platform/signals/server-value';

/**
 * Returns whether the shop lists states for addresses. Where it lists none, as in many countries, addresses do without.
 * Undefined until it is known, and true if that cannot be read. Call this where a page is created.
 */
export function statesSignal(): Signal<boolean | undefined> {
  const hasStates = serverValue<boolean>();
  const bus = screenBus('states-signal');
  bus.on('admin-settings:publishStatesData', states => hasStates.set(states.length > 0));
  // The screen that offers the states reads them again. Without its state, an address would be taxed as one of another state.
  bus.onFailure('admin-settings:getStatesData', () => hasStates.update(known => known ?? true));
  const request = () => bus.publish('admin-settings:getStatesData');
  inject(Connectivity).onReconnect(request);
  request();
  return hasStates;
}
