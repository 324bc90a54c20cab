import { signal, type Signal } from '@angular/core';
import { screenBus } from '#app/bus/screen-bus';
import type { SelectOption } from './form/select-field.component.ts';

/**
 * Loads the active regions, for editors with a region picker. They are offered before the shop switches its regions on,
 * because customers then see nothing that has no region.
 */
export function regionOptions(): Signal<readonly SelectOption[]> {
  const bus = screenBus('region-options');
  const regions = signal<readonly SelectOption[]>([]);
  bus.on('multi-region:publishAllActiveRegions', active => regions.set(active));
  bus.publish('multi-region:getAllActiveRegions');
  return regions;
}
