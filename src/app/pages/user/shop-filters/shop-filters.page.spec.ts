import type { AppliedFilters } from '#domain/filter/filter';
import { openScreen } from '../../testing/open-screen.ts';
import ShopFiltersPage from './shop-filters.page.ts';

const hill = { id: 'b1', name: 'Hill Farms' } as never;
const lake = { id: 'b2', name: 'Lake Dairy' } as never;
const fruit = { id: 'c1', name: 'Fruit' } as never;
const color = { id: 'f1', name: 'color', active: true, values: ['red', 'white'] };

/** Opens the page in a modal, as the product list page does. */
async function open(inputs: object) {
  const screen = await openScreen(ShopFiltersPage, { inputs: { ...inputs } });
  const dismiss = vi.fn();
  const modal = Object.assign(document.createElement('ion-modal'), { dismiss });
  screen.page.replaceWith(modal);
  modal.append(screen.page);
  const button = (container: string) => `${container} ion-button:last-child`;
  return {
    ...screen,
    canApply: () => !screen.find<HTMLIonButtonElement>(button('ion-footer')).disabled,
    apply: async () => {
      await screen.press(button('ion-footer'));
      return dismiss.mock.lastCall![0] as { parentObj: object; adminFilters: { values: object }[] };
    },
    clearAll: async () => {
      await screen.press(button('ion-header'));
      return dismiss.mock.lastCall![0] as object;
    },
    change: async (selector: string, detail: object = {}) => {
      const name = selector.startsWith('ion-range') ? 'ionInput' : 'ionChange';
      screen.find(selector).dispatchEvent(new CustomEvent(name, { detail }));
      await screen.settled();
    },
  };
}

it('enables Apply once a filter is set, and returns the selection', async () => {
  const screen = await open({ categoryId: 'c1' });
  await screen.emit('brands:publishAllBrandsForUser', [hill, lake]);
  await screen.emit('filters:publishAllActiveFilters', [
    color,
    { ...color, id: 'f2', name: 'size', categories: ['elsewhere'] },
  ]);
  expect(screen.page.textContent).not.toContain('size');
  expect(screen.canApply()).toBe(false);

  await screen.change('ion-checkbox');
  await screen.change('details:last-of-type ion-checkbox');
  await screen.change('ion-range', { value: { lower: 0, upper: 5 } });
  await screen.change('ion-radio-group', { value: 30 });
  expect(screen.canApply()).toBe(true);
  expect(await screen.apply()).toMatchObject({
    clearAll: false,
    parentObj: { type: 'brands', ids: ['b1'] },
    priceRange: { lower: 1, upper: 500 },
    discountRange: [30, 100],
    ratingRange: [0, 5],
    adminFilters: [
      {
        values: [
          { value: 'red', isChecked: true },
          { value: 'white', isChecked: false },
        ],
      },
      { name: 'size' },
    ],
  });
  expect(await screen.clearAll()).toEqual({ clearAll: true });
});

it('shows and preserves the filters that are already applied', async () => {
  const applied = {
    priceRange: { lower: 200, upper: 10_000_000_000_000 },
    discountRange: [50, 100],
    ratingRange: [4, 5],
    adminFilters: [{ ...color, values: [{ value: 'red', isChecked: true }] }],
  } satisfies Partial<AppliedFilters>;
  const parentObj = { type: 'categories', ids: ['Fruit'] };
  const screen = await open({ brandId: 'b1', appliedParentFilter: parentObj, ...applied });
  await screen.emit('product:publishAllCategoriesForShop', [fruit]);
  expect(screen.published).not.toHaveBeenCalledWith('filters:getAllActiveFilters');
  expect(screen.find('output').textContent).toMatch(/₹200 -\s+₹2500\+/);
  expect(screen.find<HTMLIonRadioGroupElement>('ion-radio-group').value).toBe(50);
  expect(await screen.apply()).toEqual({ clearAll: false, parentObj, ...applied });
});

it.each([
  [{ categoryId: 'c1' }, 'brands:getAllBrandsForUser'],
  [{ brandId: 'b1' }, 'product:getAllCategoriesForShop'],
] as const)(
  'offers to load the first section of %j again if it fails to load, and keeps its filter',
  async (list, request) => {
    const screen = await open({ ...list, appliedParentFilter: { ids: ['applied'] } });
    expect(screen.find('ion-spinner')).not.toBeNull();
    await screen.emit('requestFailed', request);
    expect(screen.find('ion-spinner')).toBeNull();
    expect(await screen.apply()).toMatchObject({ parentObj: { ids: ['applied'] } });
    screen.published.mockClear();
    await screen.press('app-loading-state ion-button');
    expect(screen.published.mock.calls).toEqual([[request], ['filters:getAllActiveFilters']]);
    expect(screen.find('app-loading-state ion-spinner')).not.toBeNull();
    await screen.emit('requestFailed', 'filters:getAllActiveFilters');
    expect(screen.find('app-loading-state ion-button')).not.toBeNull();
  },
);
