import { builtInEnvironment } from '#domain/config/environment';
import { PICK_DROP_ORDERS, type PickDropOrder, type PickDropStop } from '#domain/pick-drop/pick-drop-order';
import type { Transaction } from '#backend/engine/store/transaction';
import { housePosition, town } from '#backend/integrations/maps/fake/town';
import { sortTimestamp } from './records.ts';
import { demoUsers } from './users.ts';

const { shopper, deliveryAgent } = demoUsers;

function buildStop(house: number, streetName: string): PickDropStop {
  const street = town.streets.find(({ name }) => name === streetName)!;
  return { address: `${house}, ${street.name}, ${street.area}`, ...housePosition(street, house) };
}

const home = buildStop(12, 'Princess Street');
const office = buildStop(48, 'Infopark Road');

/** One job in each status, oldest first. */
const jobs = [
  ['delivered', 120, home, office, 'Laptop charger and a lunch box', 118.24],
  ['cancelled', 50, office, buildStop(30, 'Banerji Road'), '', 84.96],
  ['picked', 2, home, buildStop(64, 'Hospital Road'), 'Medical reports in a blue folder', 92.04],
  ['pending', 1, buildStop(7, 'Palace Road'), home, 'A brass lamp, please keep it upright', 73.16],
] as const;

export async function seedPickDropOrders(tx: Transaction): Promise<void> {
  for (const [status, hoursAgo, from, drop, packageDetails, cost] of jobs) {
    const createdAt = sortTimestamp(tx.now, hoursAgo * 60);
    const date = createdAt.toLocaleDateString('en-US', {
      ...{ weekday: 'short', month: 'short', day: '2-digit', year: 'numeric' },
      timeZone: builtInEnvironment.timeZone,
    });
    await tx.set(`${PICK_DROP_ORDERS}/demo-${status}`, {
      ...{ status, drop, packageDetails, createdAt, weight: 0 },
      orderId: await tx.nextCounter('pickDropOrders'),
      user: { id: shopper.uid, name: shopper.name },
      pickup: { ...from, date, time: '06:30 PM' },
      delivery: { cost, agentId: deliveryAgent.uid },
      payment: { completed: true, mode: 'wallet', details: {} },
      ...(status === 'cancelled' && { cancelData: { reason: 'Nobody was at the pickup address.' } }),
    } satisfies PickDropOrder);
  }
}
