import { BackendProcess } from '#testing/backend-process';
import { TestApp } from '../testing/test-app.ts';

let backend: BackendProcess;
beforeAll(async () => void (backend = await BackendProcess.open()));
afterAll(() => backend.close());

it('pages through the catalog in both directions and marks the best sellers', async () => {
  const app = TestApp.start(backend);
  await app.signIn('+911000000001');
  const page = 'best-sellers:publishProductsForBestSellers';
  const previous = 'best-sellers:loadPreviousProductsForBestSellers';

  const [first, count] = await app.request(page, 'best-sellers:getProductsForBestSellers');
  expect(count).toBe(10);
  await app.request('best-sellers:previousProductsForBestSellersLimitReached', previous);
  const [second] = await app.request(page, 'best-sellers:loadMoreProductsForBestSellers');
  expect(new Set([...first, ...second].map(({ id }) => id)).size).toBe(20);

  const added = first.find(({ isAdded }) => !isAdded)!;
  await app.request('best-sellers:addBestSellerProductSuccess', 'best-sellers:addBestSellerProduct', added);
  const [again] = await app.request(page, previous);
  expect(again).toEqual(first.map(row => (row === added ? { ...row, isAdded: true } : row)));
});
