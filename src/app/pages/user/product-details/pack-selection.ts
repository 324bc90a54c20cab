import { computed, signal, type Signal } from '@angular/core';
import { orderablePacks } from '#domain/product/listing';
import type { Product } from '#domain/product/product';

/** Tracks the selected pack of a product that is sold in several packs, which may be grouped. */
export function createPackSelection(product: Signal<Product | undefined>) {
  const chosenGroup = signal<string | undefined>(undefined);
  const chosenWeight = signal<string | undefined>(undefined);

  const allPacks = computed(() => orderablePacks(product() ?? {}));
  const groups = computed(() => {
    const { active, groups = [] } = product()?.variantGroups ?? {};
    return active && allPacks().length ? groups : [];
  });
  const group = computed(() => groups().find(({ name }) => name === chosenGroup()) ?? groups()[0]);
  /** The packs in the selected group, or all packs if there are no groups. */
  const packs = computed(() => allPacks().filter(({ weight }) => group()?.variants.includes(weight) ?? true));
  const pack = computed(() => {
    const findPack = (weight: string | undefined) => packs().find(pack => pack.weight === weight);
    return findPack(chosenWeight()) ?? findPack(group()?.variants[0]) ?? packs()[0] ?? allPacks()[0];
  });

  const chooseGroup = (name: string | undefined) => {
    chosenGroup.set(name);
    chosenWeight.set(undefined);
  };
  return {
    groups,
    group,
    packs,
    pack,
    chooseGroup,
    choose: (weight: string) => chosenWeight.set(weight),
    reset: () => chooseGroup(undefined),
  };
}
