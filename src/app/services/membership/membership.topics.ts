import type { MembershipSettings } from '#domain/membership/membership-settings';

export interface MembershipTopics {
  'membership:getMembershipSettings': [];
  /** Undefined if the settings were never saved. */
  'membership:membershipSettings': [settings: MembershipSettings];
  'membership:saveMembershipSettings': [changes: Partial<MembershipSettings>];
  'membership:membershipSettingsSaved': [];
}
