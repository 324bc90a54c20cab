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
  /** Undefined until they are known. */
  const list = serverValue<readonly SelectOption[]>();
  bus.on('multi-region:publishAllActiveRegions', active => list.set(active));
  let request: Promise<unknown>;
  const load = () => void (request = bus.request('multi-region:getAllActiveRegions'));
  load();
  /**
   * Whether a region could be chosen so far, or there is none to choose. Waits for the regions. Add no record otherwise:
   * customers in a region would not see it.
   */
  const wereOffered = async () => {
    if (list()) return true;
    await request;
    return list()?.length === 0;
  };
  return { list: list.asReadonly(), load, wereOffered };
}
