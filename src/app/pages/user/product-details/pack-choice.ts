import { computed, signal, type Signal } from '@angular/core';
import type { PriceListEntry, Product } from '#domain/product/product';

/** Which pack or kind somebody wants, of a product that is sold in several. They may stand in groups. */
export function packChoice(product: Signal<Product | undefined>) {
  const chosenGroup = signal<string | undefined>(undefined);
  const chosenWeight = signal<string | undefined>(undefined);

  const all = computed<readonly PriceListEntry[]>(() => {
    const { isPriceList, priceList = [] } = product() ?? {};
    return isPriceList ? priceList : [];
  });
  const groups = computed(() => {
    const { active, groups = [] } = product()?.variantGroups ?? {};
    return active && all().length ? groups : [];
  });
  const group = computed(() => groups().find(({ name }) => name === chosenGroup()) ?? groups()[0]);
  /** Those of the group. */
  const packs = computed(() => all().filter(({ weight }) => group()?.variants.includes(weight) ?? true));
  const pack = computed(() => {
    const named = (weight: string | undefined) => packs().find(pack => pack.weight === weight);
    return named(chosenWeight()) ?? named(group()?.variants[0]) ?? packs()[0] ?? all()[0];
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
    startAnew: () => chooseGroup(undefined),
  };
}
