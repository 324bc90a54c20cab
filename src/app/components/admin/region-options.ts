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
  /** Waits for the regions. Add no record if they could not be read, because nobody could choose among them. */
  const areKnown = async () => {
    if (!list()) await request;
    return !!list();
  };
  return { list: list.asReadonly(), load, areKnown };
}
