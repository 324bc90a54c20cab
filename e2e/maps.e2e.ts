import type { Page } from 'playwright-core';
import { expect, onTestFinished } from 'vitest';
import type { ApiError } from '#domain/cloud/api-error';
import type { Order } from '#domain/order/order';
import type { LatLng } from '#domain/places/geocoding';
import type { BackendProcess } from '#testing/backend-process';
import { demoUsers, type DemoUser } from '#backend/demo/users';
import { housePosition, town } from '#backend/integrations/maps/fake/town';
import { homeAddress, TestShopper } from '#backend/modules/orders/testing/test-shopper';
import { navigate, signIn, tap } from './support/actions.ts';
import { connectAs } from './support/admin-client.ts';
import { test } from './support/fixtures.ts';
import { chooseOption, confirm } from './support/staff-actions.ts';

const { administrator, deliveryAgent, shopper, shopperWithoutAddress: customer } = demoUsers;
/** Each position costs a directions request. A shorter interval could reach the rate limit on a slow machine. */
const POSITION_INTERVAL_MS = 2000;
const LAKE = { lat: 10.00131, lng: 76.25061 };

const house = (number: number, street: string) =>
  housePosition(
    town.streets.find(({ name }) => name === street)!,
    number,
  );

/** Places a confirmed cash order for an address without coordinates, in a shop whose agents report often. */
async function placeOrder(backend: BackendProcess, user: DemoUser, fields: Partial<Order> = {}) {
  await backend.change('settings/environment', {
    deliveryFeature: true,
    timeToUpdateAgentLocation: POSITION_INTERVAL_MS,
  });
  await backend.change('payment/info', { autoConfirmOrder: false });
  const client = await connectAs(backend, user);
  const buyer = new TestShopper(client, user.uid);
  const { id, orderId } = await buyer.place(await buyer.order({ items: [['mango-pickle', 4]] }));
  client.socket.close();
  const change = (changed: Partial<Order>) => backend.change(`orders/${id}`, changed);
  await change({
    status: 'Confirmed',
    payment: { completed: false, mode: 'cash', details: null },
    ...fields,
  });
  return { orderId: orderId!, change, read: async () => (await backend.list<Order>('orders'))[id]! };
}

async function openAs(
  page: Page,
  backend: BackendProcess,
  { phoneNo }: DemoUser,
  url: string,
): Promise<Page> {
  await signIn(page, backend, phoneNo.slice(3));
  await page.goto(url);
  return page;
}

async function moveTo(page: Page, { lat, lng }: LatLng): Promise<void> {
  await page.context().setGeolocation({ latitude: lat, longitude: lng });
  await page.context().grantPermissions(['geolocation']);
}

/** Chooses how the sandbox's maps service responds, until the end of the test. */
async function setMapsScenario(backend: BackendProcess, answer: 'known places' | 'no answer'): Promise<void> {
  await fetch(`${backend.url}/outbox`, {
    method: 'POST',
    body: new URLSearchParams({ service: 'Places', answer }),
  });
  if (answer !== 'known places') onTestFinished(() => setMapsScenario(backend, 'known places'));
}

const agentMarker = (page: Page) => page.locator('app-route-map img[src*="delivery-bike"]');
const routeLine = (page: Page) => page.locator('app-route-map .route-line');
const panel = (page: Page) => page.locator('app-route-map').getByRole('status');
const remainingKm = async (page: Page) => Number(/([\d.]+) km/.exec(await panel(page).innerText())?.[1]);

test('the customer follows the agent from the start of a delivery until it ends', async ({
  backend,
  newPage,
}) => {
  const order = await placeOrder(backend, customer);
  const orderPage = (route: string) => `/${route};of=${order.orderId}`;

  const admin = await openAs(await newPage(), backend, administrator, orderPage('order-details'));
  await chooseOption(admin, deliveryAgent.name);
  await admin.getByText('Delivery Agent has been assigned successfully').waitFor();

  const agent = await openAs(await newPage(), backend, deliveryAgent, orderPage('delivery-order-details'));
  await moveTo(agent, house(20, 'Market Road'));
  await navigate(agent, () => tap(agent, 'Start Navigation'));
  await routeLine(agent).waitFor();
  expect((await order.read()).deliveryLatLng).toEqual(house(12, 'Princess Street'));

  const viewer = await openAs(await newPage(), backend, customer, '/tabs/tabs/chat-bot');
  await navigate(viewer, () => tap(viewer, 'Track Order'));
  await expect.poll(() => remainingKm(viewer)).toBeGreaterThan(2);
  const marker = await agentMarker(viewer).boundingBox();
  const line = await routeLine(viewer).getAttribute('d');

  await moveTo(agent, house(90, 'Princess Street'));
  await expect.poll(() => remainingKm(viewer)).toBeLessThan(1);
  await expect.poll(() => agentMarker(viewer).boundingBox()).not.toEqual(marker);
  await expect.poll(() => routeLine(viewer).getAttribute('d')).not.toBe(line);

  await admin.reload();
  await navigate(admin, () => tap(admin, 'Track Order'));
  await expect.poll(() => remainingKm(admin)).toBeLessThan(1);

  const client = await connectAs(backend, customer);
  onTestFinished(() => client.socket.close());
  const readPosition = () => client.request({ do: 'read', path: `agentPositions/${deliveryAgent.uid}` });
  expect(await readPosition()).toMatchObject({ data: { latitude: house(90, 'Princess Street').lat } });

  await agent.goto(orderPage('delivery-order-details'));
  await tap(agent, 'Update');
  await expect.poll(async () => (await order.read()).payment.completed).toBe(true);
  await agent.goto(orderPage('delivery-order-details'));
  await navigate(agent, () => tap(agent, 'Continue Navigation'));
  await tap(agent, 'Finish Navigation');
  await confirm(agent, 'Finish');
  await agent.getByText('Order updated as delivered successfully!').waitFor();
  await tap(agent, 'OK');
  await agent.waitForURL(/delivery-orders/);
  expect(await order.read()).toMatchObject({ status: 'Delivered', deliveryStatus: 'delivered' });

  await panel(viewer).getByText('Tracking has ended').waitFor();
  await agentMarker(viewer).waitFor({ state: 'detached' });
  // The delivery deletes the position. One that was sent just before can be stored again, but for no customer.
  expect(await readPosition().catch(({ code }: ApiError) => code)).toBeOneOf([null, 'denied']);
});

test('an unknown address, a denied location and a failed route each end in a message', async ({
  backend,
  newPage,
}) => {
  const order = await placeOrder(backend, shopper, {
    deliveryAgentId: deliveryAgent.uid,
    deliveryStatus: 'notStarted',
    address: { ...homeAddress, address: '1, Nowhere Lane', pincode: '999999' },
  });
  const details = `/delivery-order-details;of=${order.orderId}`;
  const agent = await openAs(await newPage(), backend, deliveryAgent, details);
  await tap(agent, 'Start Navigation');
  await agent.getByText("We couldn't find the delivery address").waitFor();
  expect(await order.read()).toMatchObject({ status: 'Confirmed', deliveryStatus: 'notStarted' });

  await order.change({ address: homeAddress });
  await agent.context().grantPermissions([]); // denies every permission
  await agent.goto(details);
  await navigate(agent, () => tap(agent, 'Start Navigation'));
  await panel(agent).getByText('Error in getting your location').waitFor();

  await setMapsScenario(backend, 'no answer');
  await moveTo(agent, house(20, 'Market Road'));
  await tap(agent, 'Try again');
  await panel(agent).getByText('The route is not available right now.').waitFor();
  await agentMarker(agent).waitFor();
  await setMapsScenario(backend, 'known places');
  await routeLine(agent).waitFor();
  await setMapsScenario(backend, 'no answer');
  await moveTo(agent, house(30, 'Market Road'));
  await panel(agent).getByText('The route is not available right now.').waitFor();
  expect(await routeLine(agent).count()).toBe(1);
  await setMapsScenario(backend, 'known places');

  await order.change({ deliveryLatLng: LAKE });
  await agent.goto(details);
  await navigate(agent, () => tap(agent, 'Continue Navigation'));
  await panel(agent).getByText('Invalid address').waitFor();

  const viewer = await openAs(await newPage(), backend, shopper, `/user-order-details;of=${order.orderId}`);
  await tap(viewer, 'Track Order');
  await viewer.locator('ion-alert').getByText('Invalid address').waitFor();
  await tap(viewer, 'OK');
  await viewer.waitForURL(/user-order-history/);
});

test('a shop that sells by distance asks for a place, and remembers it', async ({ backend, newPage }) => {
  await backend.change('features/multiVendor', { vendorKmBased: true });
  onTestFinished(() => backend.change('features/multiVendor', { vendorKmBased: false }));
  const page = await newPage();
  const modal = page.locator('app-place-modal');
  const [close, save] = [
    modal.getByRole('button', { name: 'close' }),
    modal.getByRole('button', { name: 'Save location' }),
  ];
  const search = modal.getByLabel('Search by area or street name');

  await search.fill('Atlantis');
  await modal.getByText('No places found.').waitFor();
  expect([await close.count(), await save.isDisabled()]).toEqual([0, true]);

  await page.context().setOffline(true);
  await search.fill('rose');
  await modal.getByText('No connection').waitFor();
  await close.waitFor();
  await page.context().setOffline(false);
  await modal.getByText('Rose Street').waitFor();
  expect(await close.count()).toBe(0);

  await setMapsScenario(backend, 'no answer');
  await search.fill('fort');
  await close.waitFor();
  await setMapsScenario(backend, 'known places');
  await tap(page, 'Try again');
  await tap(page, 'Tower Road');
  await tap(page, 'Rose Street');
  await modal.locator('.chosen', { hasText: 'Rose Street' }).waitFor();
  await tap(page, 'Save location');
  await modal.waitFor({ state: 'detached' });

  await page.reload();
  await tap(page, 'Rose Street');
  await close.click();
  await modal.waitFor({ state: 'detached' });
  const stored = await page.evaluate<string>(`localStorage['CapacitorStorage.userPlace']`);
  expect(JSON.parse(stored)).toEqual({ place: 'Rose Street', ...house(60, 'Rose Street') });
});
