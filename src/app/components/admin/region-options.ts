import { screenBus } from '#app/bus/screen-bus';
import { serverValue } from '#app/platform/signals/server-value';
import type { SelectOption } from './form/select-field.component.ts';

export type RegionOptions = ReturnType<typeof regionOptions>;

/**
 * Loads the active regions, for editors with a region picker. They are offered before the shop switches its regions on,
 * because customers then see nothing that has no region.
 */
export function regionOptions() {
  const bus = screenBus('region-options');
  /** Undefined until they are known. Save no new record before that: nobody could choose its regions. */
  const list = serverValue<readonly SelectOption[]>();
  const load = () => bus.publish('multi-region:getAllActiveRegions');
  bus.on('multi-region:publishAllActiveRegions', active => list.set(active));
  load();
  return { list: list.asReadonly(), load };
}
