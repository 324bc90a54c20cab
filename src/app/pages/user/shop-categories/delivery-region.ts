import { inject, Injectable } from '@angular/core';
import { activePageBus } from '#app/bus/screen-bus';
import { ConfigService } from '#app/platform/config/config.service';
import { LocalStore } from '#app/platform/storage/local-store';
import { RegionChoice } from '#app/services/multi-region/region-choice';

/** Checks the customer's region on each visit of the first page. */
@Injectable()
export class DeliveryRegion {
  private readonly bus = activePageBus('shop-categories-page');
  private readonly choice = inject(RegionChoice);
  private readonly config = inject(ConfigService);
  private readonly store = inject(LocalStore);

  /** Subscribes for one visit of the page. The status is also requested on sign-in. */
  subscribe(): void {
    this.bus.on('multi-region:publishActiveStatus', status => {
      this.choice.followStatus(status);
      if (status.active) this.bus.publish('multi-region:getAllActiveRegions');
      else this.choice.region.set(null);
    });
    this.bus.on('multi-region:publishAllActiveRegions', regions => this.choice.followRegions(regions));
  }

  async check(): Promise<void> {
    if (this.config.environment.multiRegion && (await this.store.get('userRole')) === 'user')
      this.bus.publish('multi-region:getActiveStatus');
  }
}
