import { ModalPages } from '#app/platform/navigation/modal-pages';
import { openScreen } from '../../../testing/open-screen.ts';
import AddFilterPage from './add-filter.page.ts';

it('saves a value that was typed but not added', async () => {
  const { type, press, published } = await openScreen(AddFilterPage);
  await type('app-text-field input', 'Colour');
  await type('app-tags-field input', 'Red');
  await press('app-tags-field ion-button');
  for (const text of ['Gr', 'Green']) await type('app-tags-field input', text);
  await press('.save');
  expect(published).toHaveBeenLastCalledWith(
    'filters:saveFilter',
    expect.objectContaining({ name: 'colour', values: ['red', 'green'] }),
    undefined,
  );
});

it('keeps a filter linked to a hidden category, which the picker does not offer', async () => {
  const [tea, milk] = [
    { id: 'tea', name: 'Tea', active: false, sublist: [] },
    { id: 'milk', name: 'Milk', active: true, sublist: [] },
  ];
  const filterData = { id: 'size', name: 'size', active: true, values: ['m'], categories: ['ice', 'tea'] };
  const { press, published } = await openScreen(AddFilterPage, {
    state: { filterData },
    providers: [{ provide: ModalPages, useValue: { open: async () => ({ list: [tea, milk] }) } }],
  });
  await press('app-links-field button');
  await press('.save');
  expect(published).toHaveBeenLastCalledWith(
    'filters:saveFilter',
    expect.objectContaining({ categories: ['ice', 'milk'] }),
    expect.anything(),
  );
});
