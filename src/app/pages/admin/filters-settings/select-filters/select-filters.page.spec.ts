/*
 * Opens the modal with stored filters, feeds it the shop's filter list and checks the object it
 * closes with.
 */
import { openScreen } from '#app/pages/testing/open-screen';
import SelectFiltersPage from './select-filters.page.ts';

it('checks the values of the product, drops unknown ones, and returns every filter', async () => {
  // `discontinued` and `deleted` are missing from the list emitted below, so neither may appear in
  // the result.
  const addedFilters = { size: ['s', 'discontinued'], deleted: ['x'] };
  const { page, emit, press } = await openScreen(SelectFiltersPage, { inputs: { addedFilters } });
  const dismiss = vi.fn();
  vi.spyOn(page, 'closest').mockReturnValue({ dismiss } as never);
  // Plain objects inherit a `constructor` key, so a direct property lookup would wrongly mark this
  // filter as chosen.
  await emit('filters:publishAllActiveFilters', [
    { id: '1', name: 'size', active: true, values: ['s', 'm'] },
    { id: '2', name: 'constructor', active: true, values: ['acme'] },
  ]);
  expect(page.querySelectorAll('.item')).toHaveLength(2);

  // This press ticks `m`, which joins the stored `s`.
  await press('.item:last-child input');
  await press('ion-footer ion-button');
  const checked = (value: string) => ({ value, isChecked: true });
  expect(dismiss).toHaveBeenCalledWith({
    addedFilters: [
      { id: '1', name: 'size', active: true, values: [checked('s'), checked('m')] },
      { id: '2', name: 'constructor', active: false, values: [{ value: 'acme', isChecked: false }] },
    ],
  });
});
