import { computed, inject, signal, type Signal } from '@angular/core';
import { screenBus } from '#app/bus/screen-bus';
import { ConfigService } from '#app/platform/config/config.service';
import type { SelectOption } from './form/select-field.component.ts';

/** Loads the active regions, for editors with a region picker. Empty unless the shop uses regions. */
export function regionOptions(): Signal<readonly SelectOption[]> {
  const bus = screenBus('region-options');
  const enabled = signal(true);
  const regions = signal<readonly SelectOption[]>([]);
  if (inject(ConfigService).environment.multiRegion) {
    bus.on('multi-region:publishActiveStatus', status => enabled.set(status.active === true));
    bus.on('multi-region:publishAllActiveRegions', active => regions.set(active));
    bus.publish('multi-region:getActiveStatus');
    bus.publish('multi-region:getAllActiveRegions');
  }
  return computed(() => (enabled() ? regions() : []));
}
