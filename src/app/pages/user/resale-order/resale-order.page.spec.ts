import type { OrderLine } from '#domain/order/order-line';
import { openScreen } from '#app/pages/testing/open-screen';
import { OrderExtras } from '#app/services/order/order-extras';
import ResaleOrderPage from './resale-order.page.ts';

const line = { name: 'Cardamom', price: 100, quantity: 2, gst: 5 } as OrderLine;
const SAVE = 'ion-footer ion-button';

it.each([
  ['asks for the state', [{ state: 'Kerala', code: '32' }], 0],
  ['does without a state in a shop that lists none', [], 1],
])('%s', async (_, states, saved) => {
  const saveResaleData = vi.fn().mockResolvedValue(false);
  const screen = await openScreen(ResaleOrderPage, {
    state: { resale: {}, orderedProducts: [line], orderId: 'order1', viewBy: 'reseller' },
    providers: [{ provide: OrderExtras, useValue: { saveResaleData } }],
  });
  await screen.emit('admin-settings:publishStatesData', states);
  for (const field of screen.page.querySelectorAll<HTMLIonInputElement>('.fields ion-input:not([readonly])'))
    field.dispatchEvent(new CustomEvent('ionInput', { detail: { value: 'Asha' } }));
  await screen.press(SAVE);
  expect(saveResaleData).toHaveBeenCalledTimes(saved);
});

it('counts only the items that the shop could supply', async () => {
  const screen = await openScreen(ResaleOrderPage, {
    state: {
      resale: {},
      orderedProducts: [line],
      units: [1],
      orderId: 'order1',
      viewBy: 'reseller',
    },
  });
  const totals = [...screen.page.querySelectorAll('app-order-section:last-of-type dd')];
  const amounts = ['$95.24', '$4.76', '$100.00', '$100.00', '$0.00'];
  expect(totals.map(({ textContent }) => textContent)).toEqual(amounts);
});

it('shows neither profit nor loss at the purchase price as it is displayed', async () => {
  const discounted = { ...line, price: 101.9915 };
  const screen = await openScreen(ResaleOrderPage, {
    state: { resale: {}, orderedProducts: [discounted], orderId: 'order1', viewBy: 'reseller' },
  });
  await screen.type('.price ion-input', '101.99');
  const profits = [...screen.page.querySelectorAll('.profit')];
  expect(profits.map(({ textContent }) => textContent.trim())).toEqual(['$0.00', '$0.00']);
  expect(screen.page.querySelector('.loss')).toBeNull();
});
