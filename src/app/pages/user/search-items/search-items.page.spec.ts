import { openScreen } from '../../testing/open-screen.ts';
import SearchItemsPage from './search-items.page.ts';

const request = 'search-engine:alogoliaSearchProducts';
const rice = { id: 'rice', data: { prodName: 'Rice', categories: [], brands: [] } } as never;

async function open(state?: object) {
  const screen = await openScreen(SearchItemsPage, { state, stored: { uid: 'asha' } });
  const box = screen.find('ion-searchbar');
  return {
    ...screen,
    searches: () =>
      screen.published.mock.calls.filter(([topic]) => topic === request).map(([, ...search]) => search),
    type: (text: string) => box.dispatchEvent(new CustomEvent('ionInput', { detail: { value: text } })),
    pressEnter: async (options: KeyboardEventInit = {}) => {
      box.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', ...options }));
      await screen.settled();
    },
  };
}

it('debounces the search by one second and ignores queries of two characters', async () => {
  const { type, searches } = await open();
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  type('ric');
  vi.advanceTimersByTime(999);
  type('rice');
  vi.advanceTimersByTime(999);
  expect(searches()).toEqual([]);
  vi.advanceTimersByTime(1);
  type('rice flour');
  type('ri');
  vi.advanceTimersByTime(5000);
  expect(searches()).toEqual([['rice', 0, 'new_search']]);
});

it('does not search when Enter only accepts the suggestion of an input method', async () => {
  const { type, pressEnter, searches } = await open();
  type('煎茶');
  await pressEnter({ isComposing: true });
  // eslint-disable-next-line @typescript-eslint/no-deprecated -- what Safari sends
  await pressEnter({ keyCode: 229 });
  expect(searches()).toEqual([]);
  await pressEnter();
  expect(searches()).toEqual([['煎茶', 0, 'new_search']]);
});

it('paginates the results and ignores a late response', async () => {
  const { page, type, pressEnter, searches, emit, find, settled } = await open({ searchTxt: 'rice' });
  expect(page.textContent).not.toContain('no_products');
  await pressEnter();
  expect(find('app-product-skeleton')).not.toBeNull();
  await emit('search-engine:productSearchResults', [rice]);
  expect(page.textContent).toContain('Rice');

  type('rice flour');
  const scroll = find('ion-infinite-scroll');
  scroll.dispatchEvent(new CustomEvent('ionInfinite'));
  await emit('requestFailed', request);
  await settled();
  find('app-load-more ion-button').click();
  expect(searches()).toEqual([
    ['rice', 0, 'new_search'],
    ['rice', 1, 'existing_search'],
    ['rice', 1, 'existing_search'],
  ]);

  type('');
  await emit('search-engine:productSearchResults', [rice, rice]);
  expect(page.textContent).toContain('search_for_products');
});
