/*
 * Checks which agent the map page follows and what its status text says. The open helper replaces
 * the document store with one that hands the page's own callback to the test, enters the page and
 * then pushes the order through that callback. The tests read the last message the page published,
 * or emit a position to it as the bus would.
 */
import { getDebugNode } from '@angular/core';
import type { WithId } from '#domain/cloud/values';
import type { Order } from '#domain/order/order';
import { Documents } from '#app/platform/cloud/documents';
import { ShopConnections } from '#app/services/shared/shop-connections';
import { openScreen } from '../../testing/open-screen.ts';
import LocationMapPage from './location-map.page.ts';

const order = {
  ...{ status: 'Dispatched', products: [{ name: 'Eggs' }] },
  ...{ deliveryAgentId: 'rahul', deliveryStatus: 'inProgress' },
} as unknown as Partial<Order>;

/** Opens the map with the agent of an older chat message, for an order that is now as given. */
async function open(current: Partial<Order> = order) {
  // Filled in when the page starts to watch its order, which has to happen before the call further
  // down.
  let publish!: (rows: readonly WithId<Order>[]) => void;
  const watch = (_: string, __: object, onUpdate: typeof publish) => {
    publish = onUpdate;
    return { stop: () => {} };
  };
  const screen = await openScreen(LocationMapPage, {
    state: { orderId: 57, agentId: 'rahul', deliveryLatLng: { lat: 9.96, lng: 76.24 } },
    providers: [
      { provide: Documents, useValue: { watch } },
      { provide: ShopConnections, useValue: { load: async () => {}, hasMap: () => false } },
    ],
  });
  screen.page.dispatchEvent(new Event('ionViewWillEnter'));
  (getDebugNode(screen.page)!.componentInstance as LocationMapPage).ionViewDidEnter();
  // The order arrives after the page was entered with the agent "rahul". For an order that now
  // belongs to "dev", the page therefore publishes a second request, and the last call holds it.
  publish([current as WithId<Order>]);
  await screen.settled();
  return screen;
}

it.each<[what: string, current: Partial<Order>, followed: string | undefined, text: string]>([
  ['the agent on the way', order, 'rahul', 'initializing_map'],
  ['the agent who took over', { ...order, deliveryAgentId: 'dev' }, 'dev', 'initializing_map'],
  [
    'no one until the new agent starts',
    { ...order, deliveryAgentId: 'dev', deliveryStatus: 'notStarted' },
    undefined,
    'waiting_for_agent',
  ],
  ['no one after the delivery', { ...order, status: 'Delivered' }, undefined, 'tracking_ended'],
])('follows %s', async (_, current, followed, text) => {
  const { find, published } = await open(current);
  const [topic, agentId] = published.mock.lastCall!;
  // Without an agent the last message is the stop message. It carries no argument, so the agent is
  // undefined.
  expect([topic.startsWith('delivery:get'), agentId]).toEqual([followed !== undefined, followed]);
  expect(find('[role=status]').textContent).toContain(text);
});

it.each([
  ['from ten seconds ago', false, 10],
  ['from ten minutes ago', true, 600],
  ['that no device has reported', false, undefined],
])('with a position %s, says that it waits for a new one: %s', async (_, isWaiting, seconds) => {
  const { emit, find } = await open();
  const reportedAt = seconds === undefined ? undefined : new Date(Date.now() - seconds * 1000);
  await emit('delivery:publishLatestLatLngOfDeliveryAgent', 9.95, 76.25, reportedAt);
  const text = find('[role=status]').textContent;
  // The time is expected exactly when the waiting text is, because both come from the same
  // outdated state.
  expect([text.includes('waiting_for_agent'), find('time') !== null], text).toEqual([isWaiting, isWaiting]);
});
