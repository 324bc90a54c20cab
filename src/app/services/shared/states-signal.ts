import { inject, type Signal } from '@angular/core';
import { screenBus } from '#app/bus/screen-bus';
import { Connectivity } from '#app/platform/cloud/connectivity';
import { serverValue } from '#app/platform/signals/server-value';

/**
 * Returns whether the shop lists states for addresses. Where it lists none, as in many countries, addresses do without.
 * Undefined until it is known. Call this where a page is created.
 */
export function statesSignal(): Signal<boolean | undefined> {
  const hasStates = serverValue<boolean>();
  const bus = screenBus('states-signal');
  bus.on('admin-settings:publishStatesData', states => hasStates.set(states.length > 0));
  // Nobody has to name a state that they could not choose. The server checks the address.
  bus.onFailure('admin-settings:getStatesData', () => hasStates.update(known => known ?? false));
  const request = () => bus.publish('admin-settings:getStatesData');
  inject(Connectivity).onReconnect(request);
  request();
  return hasStates;
}
