import type { Stored } from '#domain/cloud/document-types';
import type { MembershipSettings } from '#domain/membership/membership-settings';

export interface MembershipTopics {
  'membership:getMembershipSettings': [];
  /** Undefined if the settings were never saved. */
  'membership:membershipSettings': [settings: MembershipSettings];
  'membership:saveMembershipSettings': [changes: Stored<'features/membership'>];
  'membership:membershipSettingsSaved': [];
}
