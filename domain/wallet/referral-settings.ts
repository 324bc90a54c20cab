import { roundMoney } from '../pricing/round-money.ts';
import { MAX_WALLET_BALANCE } from './wallet-settings.ts';

export const MAX_REFERRAL_CASHBACK = MAX_WALLET_BALANCE;
export const MAX_CASHBACK_COUNT = 1_000_000;

/** Referral rewards, settings/referral. */
export interface ReferralSettings {
  active: boolean;
  /** Paid to the referrer once the friend has ordered. */
  referrerCashback: number;
  /** Paid to the referred friend immediately. */
  friendCashback: number;
  /** The maximum number of rewarded referrals per user. A cleared number counts as 1. */
  cashbackCount: number;
  /** "flat" when missing. */
  referrerCashbackType?: 'flat' | 'percentage';
  referrerCashbackPercent?: number;
}

/** The cashback for a user who signs up through a referral link. */
export const friendReward = (settings: ReferralSettings): number =>
  settings.active ? roundMoney(inRangeOrZero(settings.friendCashback, MAX_REFERRAL_CASHBACK)) : 0;

/** The cashback for the referrer, given the amount of the friend's first order. */
export function referrerReward(settings: ReferralSettings, orderAmount: number): number {
  if (!settings.active) return 0;
  const { referrerCashbackType, referrerCashbackPercent, referrerCashback } = settings;
  return roundMoney(
    referrerCashbackType === 'percentage'
      ? Math.min((orderAmount * inRangeOrZero(referrerCashbackPercent, 100)) / 100, MAX_REFERRAL_CASHBACK)
      : inRangeOrZero(referrerCashback, MAX_REFERRAL_CASHBACK),
  );
}

/** An import can leave any amount. */
const inRangeOrZero = (value: number | undefined, max: number): number =>
  Number(value) > 0 && Number(value) <= max ? Number(value) : 0;
