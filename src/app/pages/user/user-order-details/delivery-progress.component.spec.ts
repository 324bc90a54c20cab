import { ApiError } from '#domain/cloud/api-error';
import type { Order } from '#domain/order/order';
import { OrderExtras } from '#app/services/order/order-extras';
import { openScreen } from '../../testing/open-screen.ts';
import { DeliveryProgressComponent } from './delivery-progress.component.ts';

const assigned = {
  ...{ id: 'o1', status: 'Confirmed', products: [{ name: 'Eggs' }] },
  ...{ deliveryAgentId: 'rahul', deliveryStatus: 'notStarted' },
};
const TEXTS = ['Rahul', 'track_order'];

it.each<[what: string, fields: Partial<Order>, shown: string[]]>([
  ['is assigned', {}, ['Rahul']],
  ['is on the way', { status: 'Dispatched', deliveryStatus: 'inProgress' }, ['Rahul', 'track_order']],
  ['was rejected by the agent', { deliveryStatus: 'rejected' }, []],
  ['was cancelled on the way', { status: 'Cancelled', deliveryStatus: 'inProgress' }, []],
  ['is delivered', { status: 'Delivered', deliveryStatus: 'delivered' }, []],
])('shows the agent only while they are responsible: the order %s', async (_, fields, shown) => {
  const getDeliveryAgent = async () => ({ name: 'Rahul', phoneNo: '+911000000003' });
  const { page } = await openScreen(DeliveryProgressComponent, {
    inputs: { order: { ...assigned, ...fields } },
    providers: [{ provide: OrderExtras, useValue: { getDeliveryAgent } }],
  });
  expect(TEXTS.filter(text => page.textContent.includes(text))).toEqual(shown);
});

it('keeps the place of an agent whose name is still loading', async () => {
  let answer!: (agent: { name: string; phoneNo: string }) => void;
  const getDeliveryAgent = () => new Promise(resolve => (answer = resolve));
  const opening = openScreen(DeliveryProgressComponent, {
    inputs: { order: assigned },
    providers: [{ provide: OrderExtras, useValue: { getDeliveryAgent } }],
  });
  // The screen is stable only with the answer.
  const countParagraphs = () => document.querySelectorAll('app-order-section p').length;
  await expect.poll(countParagraphs).toBe(1);
  answer({ name: 'Rahul', phoneNo: '+911000000003' });
  const { page } = await opening;
  expect(page.textContent).toContain('Rahul');
  expect(countParagraphs()).toBe(1);
});

it('keeps the button to the map if the name of the agent fails to load, and offers a retry', async () => {
  const getDeliveryAgent = vi.fn().mockRejectedValueOnce(new ApiError('internal'));
  getDeliveryAgent.mockResolvedValue({ name: 'Rahul', phoneNo: '+911000000003' });
  const { page, press, settled } = await openScreen(DeliveryProgressComponent, {
    inputs: { order: { ...assigned, status: 'Dispatched', deliveryStatus: 'inProgress' } },
    providers: [{ provide: OrderExtras, useValue: { getDeliveryAgent } }],
  });
  expect(page.textContent).toContain('track_order');
  await press('.retry');
  await settled();
  expect(page.textContent).toContain('Rahul');
});
