import { BackendProcess } from '#testing/backend-process';
import { TestApp } from '../testing/test-app.ts';

let backend: BackendProcess;

beforeAll(async () => {
  backend = await BackendProcess.open();
  await backend.put('products/sundial', { prodName: 'Sundial', categories: [], brands: [], status: true });
  for (let day = 1; day <= 26; day++)
    await backend.put(`products/sundial/ratings/user-${day}`, {
      ...{ rating: 4, review: `${day}`, userName: 'Asha', createdAt: new Date(2026, 0, day) },
      status: day === 26 ? 'pending' : 'approved',
    });
});
afterAll(() => backend.close());

it('returns the three newest approved ratings with their summary, or no summary without any', async () => {
  const app = TestApp.start(backend);
  const load = (id: string) =>
    app.request('rating:limitedProductRatings', 'rating:getLimitedProductRatings', id);
  const [ratings, summary] = await load('sundial');
  expect(ratings.map(({ review }) => review)).toEqual(['25', '24', '23']);
  expect(summary).toEqual({ avgRating: 4, totalRatings: 25 });
  expect(await load('unrated')).toEqual([[], null, 'unrated']);
});

it('pages through the approved ratings, reports their end, and starts again', async () => {
  const app = TestApp.start(backend);
  const load = async (topic: 'rating:getRatings' | 'rating:getMoreRatings') =>
    (await app.request('rating:productRatings', topic, 'sundial'))[0].map(({ review }) => Number(review));
  expect(await load('rating:getRatings')).toHaveLength(20);
  const end = app.next('rating:noMoreRatings');
  expect(await load('rating:getMoreRatings')).toEqual(Array.from({ length: 25 }, (_, index) => 25 - index));
  await end;
  expect(await load('rating:getRatings')).toHaveLength(20);
});
