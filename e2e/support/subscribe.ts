import { createPlan } from '#domain/subscription/subscription-plan';
import type { BackendProcess } from '#testing/backend-process';
import { buildAddresses, demoUsers } from '#backend/demo/users';
import { connectAs } from './admin-client.ts';

const { shopper } = demoUsers;

/** Subscribes the demo shopper to five daily deliveries of water, paid in cash. */
export async function subscribeToWater(backend: BackendProcess): Promise<void> {
  const [address] = buildAddresses(shopper, new Date());
  const plan = {
    ...createPlan({ type: 'daily', length: 5, qtyPerDay: 1 }),
    product: { productId: 'drinking-water' },
    address,
    billingAddress: address,
    amountPayable: 90,
  };
  const client = await connectAs(backend, shopper);
  await client.request({
    do: 'call',
    name: 'subscriptions-payWithCash',
    argument: { plan, requestId: 'water' },
  });
  client.socket.close();
}
