import { TestBed } from '@angular/core/testing';
import { BackendProcess } from '#testing/backend-process';
import { TestApp } from '../testing/test-app.ts';
import { ProductViews } from './product-views.ts';
import { StockRequests } from './stock-requests.ts';

let shop: BackendProcess;
let phone: TestApp;

beforeAll(async () => void (shop = await BackendProcess.open()), 60_000);
afterAll(() => shop.close());
beforeEach(() => {
  localStorage.clear();
  phone = TestApp.start(shop);
});

it.each([
  ['a product', 'products/lamp', { id: 'lamp', parentId: '' }],
  ['an option', 'products/lamp/options/red', { id: 'red', parentId: 'lamp' }],
])('tells somebody once who has asked twice for %s', async (name, path, asked) => {
  const lamp = { prodName: name, status: true, stopWhenNoQty: true };
  await shop.put('products/lamp', lamp);
  await shop.put(path, { ...lamp, productQty: '0' });
  const uid = await phone.signIn('+911000000005');
  for (const _ of [1, 2]) await TestBed.inject(StockRequests).notifyProduct(asked);
  const thread = () => phone.documents.read<{ lastMessage: string; totalMsgs: number }>(`chats/${uid}`);
  const { totalMsgs } = (await thread())!;

  await shop.put(path, { ...lamp, productQty: '3' });
  const lastMessage = `${name} is back in stock.`;
  await vi.waitFor(async () =>
    expect(await thread()).toMatchObject({ lastMessage, totalMsgs: totalMsgs + 1 }),
  );
});

it('notes what people look at, and nothing of guests', async () => {
  const together = vi.spyOn(phone.documents, 'batch');
  await TestBed.inject(ProductViews).saveAnalytics('lamp');
  expect(together).not.toHaveBeenCalled();
  const uid = await phone.signIn('+911000000005');
  together.mockClear();
  await TestBed.inject(ProductViews).saveAnalytics('lamp');
  const [[write]] = together.mock.calls[0]!;
  expect(write).toMatchObject({ path: `users/${uid}/analytics/products/data/lamp`, data: { source: 'app' } });
  await expect(together.mock.results[0]!.value).resolves.toBeUndefined();
});
