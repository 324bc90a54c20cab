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
