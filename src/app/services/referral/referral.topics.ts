import type { ReferralSettings } from '#domain/wallet/referral-settings';

export interface ReferralTopics {
  'referral:getReferralSettings': [];
  /** Undefined if the settings were never saved. Published again after every save. */
  'referral:publishReferralSettings': [settings: ReferralSettings];
  'referral:saveSettings': [changes: Partial<ReferralSettings>];
  'referral:saveSettingsSuccess': [];
}
