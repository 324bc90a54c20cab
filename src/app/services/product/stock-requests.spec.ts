import { TestBed } from '@angular/core/testing';
import { BackendProcess } from '#testing/backend-process';
import { TestApp } from '../testing/test-app.ts';
import { ProductViews } from './product-views.ts';
import { StockRequests } from './stock-requests.ts';

let backend: BackendProcess;
let app: TestApp;

beforeAll(async () => void (backend = await BackendProcess.open()));
afterAll(() => backend.close());
beforeEach(() => {
  app = TestApp.start(backend);
});

it.each([
  ['a product', 'products/lamp', { id: 'lamp', parentId: '' }],
  ['an option', 'products/lamp/options/red', { id: 'red', parentId: 'lamp' }],
])('notifies a user once after two requests for %s', async (name, path, request) => {
  const lamp = { prodName: name, prodPrice: 20, status: true, stopWhenNoQty: true };
  await backend.put('products/lamp', lamp);
  await backend.put(path, { ...lamp, productQty: '0' });
  const uid = await app.signIn('+911000000005');
  await TestBed.inject(StockRequests).notifyProduct(request);
  await TestBed.inject(StockRequests).notifyProduct(request);
  const thread = () => app.documents.read(`chats/${uid}`);
  const { totalMsgs } = (await thread())!;

  await backend.put(path, { ...lamp, productQty: '3' });
  const lastMessage = `${name} is back in stock.`;
  await vi.waitFor(async () =>
    expect(await thread()).toMatchObject({ lastMessage, totalMsgs: totalMsgs + 1 }),
  );
});

it('records product views for signed-in users only', async () => {
  const batch = vi.spyOn(app.documents, 'batch');
  await TestBed.inject(ProductViews).saveAnalytics('lamp');
  expect(batch).not.toHaveBeenCalled();
  const uid = await app.signIn('+911000000005');
  batch.mockClear();
  await TestBed.inject(ProductViews).saveAnalytics('lamp');
  const [[write]] = batch.mock.calls[0]!;
  expect(write).toMatchObject({ path: `users/${uid}/analytics/products/data/lamp`, data: { source: 'app' } });
  await expect(batch.mock.results[0]!.value).resolves.toBeUndefined();
});
