import { signal, type Signal } from '@angular/core';
import { screenBus } from '#app/bus/screen-bus';

/**
 * Returns whether the shop lists states for addresses. Where it lists none, as in many countries, addresses do without.
 * True until it is known. Call this where a page is created.
 */
export function statesSignal(): Signal<boolean> {
  const hasStates = signal(true);
  const bus = screenBus('states-signal');
  bus.on('admin-settings:publishStatesData', states => hasStates.set(states.length > 0));
  bus.publish('admin-settings:getStatesData');
  return hasStates;
}
