import { inject, Service } from '@angular/core';
import { readSettings } from '#domain/settings/read-settings';
import type { ReferralSettings } from '#domain/wallet/referral-settings';
import { serviceBus } from '#app/bus/service-bus';
import { Documents } from '#app/platform/cloud/documents';
import { ConfigService } from '#app/platform/config/config.service';

const SETTINGS_PATH = 'settings/referral';

/** The settings of the referral program. The backend credits the cashback. */
@Service()
export class ReferralService {
  private readonly bus = serviceBus('referral-service');
  private readonly config = inject(ConfigService);
  private readonly documents = inject(Documents);

  initializeSubscriptions(): void {
    this.bus.on('referral:getReferralSettings', () => this.getReferralSettings());
    this.bus.on('referral:saveSettings', changes => this.saveSettings(changes));
  }

  private async getReferralSettings(): Promise<void> {
    const settings = await readSettings(this.documents, SETTINGS_PATH);
    this.bus.publish('referral:publishReferralSettings', settings);
  }

  private async saveSettings(changes: Partial<ReferralSettings>): Promise<void> {
    await this.documents.merge(SETTINGS_PATH, changes);
    await this.config.getEnvFromDB(); // the server may have set the feature's flag
    this.bus.publish('referral:saveSettingsSuccess');
    this.bus.publish('referral:getReferralSettings');
  }
}
