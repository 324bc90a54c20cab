/** Referral rewards, settings/referral. */
export interface ReferralSettings {
  active: boolean;
  /** Paid to the referrer once the friend has ordered. */
  referrerCashback: number;
  /** Paid to the referred friend immediately. */
  friendCashback: number;
  /** The maximum number of rewarded referrals per user. */
  cashbackCount: number;
  /** "flat" when missing. */
  referrerCashbackType?: 'flat' | 'percentage';
  referrerCashbackPercent?: number;
}
