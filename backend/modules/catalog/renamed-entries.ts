import type { Product } from '#domain/product/product';
import type { Created, Updated } from '#backend/engine/store/change';

const MAX_FORMER_NAMES = 20;

/** Renames the entries in the fields that refer to them by name. No screen edits these fields. */
export function renameEntries(product: Product, newNames: ReadonlyMap<string, string>): void {
  if (!newNames.size) return;
  const rename = (name: string) => newNames.get(name) ?? name;
  const { priceSlabs, variantGroups, appointment } = product;
  if (priceSlabs?.variantSlabs) {
    const slabs = Object.entries(priceSlabs.variantSlabs).map(
      ([name, list]) => [rename(name), list] as const,
    );
    product.priceSlabs = { ...priceSlabs, variantSlabs: Object.fromEntries(slabs) };
  }
  if (variantGroups?.groups) {
    const groups = variantGroups.groups.map(group => ({ ...group, variants: group.variants.map(rename) }));
    product.variantGroups = { ...variantGroups, groups };
  }
  if (appointment?.schedules.variant) {
    const variant = appointment.schedules.variant.map(plan => ({ ...plan, name: rename(plan.name) }));
    product.appointment = { ...appointment, schedules: { ...appointment.schedules, variant } };
  }
}

/** Records the names that orders may still use. Without them, units of a cancelled order would not return to stock. */
export function keepFormerNames(
  { before, after }: Created<Product> | Updated<Product>,
  newNames: ReadonlyMap<string, string> = new Map(),
): void {
  if (!after.priceList) return;
  const stored = (name: string | undefined) => before?.priceList?.find(({ weight }) => weight === name);
  after.priceList = after.priceList.map(({ formerNames: _, ...entry }) => {
    const oldName = [...newNames].find(([, newName]) => newName === entry.weight)?.[0];
    const previous = stored(oldName) ?? stored(entry.weight);
    const names = new Set([...(previous?.formerNames ?? []), previous?.weight ?? entry.weight]);
    names.delete(entry.weight);
    return { ...entry, ...(names.size && { formerNames: [...names].slice(-MAX_FORMER_NAMES) }) };
  });
}
