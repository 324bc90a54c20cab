import { inject, Service } from '@angular/core';
import type { Stored } from '#domain/cloud/document-types';
import type { MembershipSettings } from '#domain/membership/membership-settings';
import { readSettings } from '#domain/settings/read-settings';
import { serviceBus } from '#app/bus/service-bus';
import { Documents } from '#app/platform/cloud/documents';

const SETTINGS_PATH = 'features/membership';

/** The benefits and plans of the paid membership. */
@Service()
export class MembershipService {
  private readonly bus = serviceBus('membership-service');
  private readonly documents = inject(Documents);

  initializeSubscriptions(): void {
    this.bus.on('membership:getMembershipSettings', async () =>
      this.bus.publish('membership:membershipSettings', await this.getMembershipSettings()),
    );
    this.bus.on('membership:saveMembershipSettings', changes => this.saveMembershipSettings(changes));
  }

  getMembershipSettings(): Promise<MembershipSettings> {
    return readSettings(this.documents, SETTINGS_PATH);
  }

  private async saveMembershipSettings(changes: Stored<'features/membership'>): Promise<void> {
    await this.documents.merge(SETTINGS_PATH, changes);
    this.bus.publish('membership:membershipSettingsSaved');
  }
}
