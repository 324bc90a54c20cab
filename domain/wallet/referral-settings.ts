/** What people get for bringing friends, settings/referral. */
export interface ReferralSettings {
  active: boolean;
  /** For the person whose link it was, once the friend has ordered. */
  referrerCashback: number;
  /** For the friend, at once. */
  friendCashback: number;
  /** How many friends one person is rewarded for. */
  cashbackCount: number;
  /** "flat" when missing. */
  referrerCashbackType?: 'flat' | 'percentage';
  referrerCashbackPercent?: number;
}
