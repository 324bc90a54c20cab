/*
 * Tests how the page tells three answers of the order lookup apart: an order, null for an unknown
 * number, and undefined for a failed request. Connectivity and the delivery service are replaced
 * by small fakes, so each test decides which answer the page gets.
 */
import { signal } from '@angular/core';
import { openScreen } from '#app/pages/testing/open-screen';
import { Connectivity } from '#app/platform/cloud/connectivity';
import { DeliveryService } from '#app/services/delivery/delivery.service';
import DeliveryArrangeOrdersPage from './delivery-arrange-orders.page.ts';

it('says that stored orders could not be read while offline, and reads them after reconnecting', async () => {
  const isOffline = signal(true);
  const onReconnect = vi.fn<(handler: () => void) => void>();
  // Reads the signal on each call, so the same fake fails at first and succeeds once the signal is
  // switched.
  const getOrderByOrderId = async (orderId: number) =>
    isOffline()
      ? undefined
      : { orderId, id: `o${orderId}`, createdAt: new Date(0), products: [], payment: {} };
  const { find, page, settled } = await openScreen(DeliveryArrangeOrdersPage, {
    stored: { deliveryAgentOrdersList: [9, 14, 12] },
    providers: [
      { provide: Connectivity, useValue: { isOffline, onReconnect } },
      { provide: DeliveryService, useValue: { getOrderByOrderId } },
    ],
  });
  expect(find('app-loading-state').textContent).toContain('SHARED.offline');

  isOffline.set(false);
  // Plays the reconnection by hand. The page class registers no handler itself; the one captured
  // here comes from what it renders, and must lead to another load.
  onReconnect.mock.lastCall![0]();
  await settled();
  expect(find('app-loading-state')).toBeNull();
  const numbers = [...page.querySelectorAll('h2 bdi')].map(({ textContent }) => textContent);
  // The stored order 9, 14, 12 must survive, neither sorted nor reversed.
  expect(numbers).toEqual(['ORD9', 'ORD14', 'ORD12']);
});

it.each([
  ['no order', null, 'DELIVERY_ARRANGE_ORDERS.no_order_with_id'],
  ['a failed request', undefined, 'SHARED.some_issue_msg'],
])('tells an unknown number from a failed request: %s', async (_, answer, message) => {
  const { find, type, settled } = await openScreen(DeliveryArrangeOrdersPage, {
    providers: [{ provide: DeliveryService, useValue: { getOrderByOrderId: async () => answer } }],
  });
  await type('input', '9');
  // Unlike submit(), requestSubmit() fires the submit event that the page listens to.
  find<HTMLFormElement>('form').requestSubmit();
  await settled();
  expect(find('app-field-error').textContent).toContain(message);
});
