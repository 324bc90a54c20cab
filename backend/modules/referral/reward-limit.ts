import { readSettings } from '#domain/settings/read-settings';
import type { Transaction } from '#backend/engine/store/transaction';

/** Whether the user earns cashback for one more friend. */
export async function canEarnReward(
  uid: string,
  reader: Pick<Transaction, 'read' | 'list'>,
): Promise<boolean> {
  const { cashbackCount } = await readSettings(reader, 'settings/referral');
  const rewarded = await reader.list(`users/${uid}/referralRewards`);
  return rewarded.length < cashbackCount;
}
