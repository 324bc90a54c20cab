import { Component, computed, inject, signal } from '@angular/core';
import type { WithId } from '#domain/cloud/values';
import { BANNER_SLOTS, bannerId, type Banner } from '#domain/promo/banner';
import { screenBus } from '#app/bus/screen-bus';
import { ADMIN_KIT, AdminActions } from '#app/components/admin/index';
import type { ListState } from '#app/components/admin/list/list-state';
import { NavController } from '#app/platform/ionic';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { serverValue } from '#app/platform/signals/server-value';

/** The ten banner slots, and the switch of the whole feature. */
@Component({
  selector: 'app-admin-banners',
  imports: [ADMIN_KIT, TranslatePipe],
  template: `
    <app-admin-page heading="ADMIN_BANNERS.header_text" backTo="all-settings">
      @if (slots()) {
        <app-section>
          <app-instant-switch
            label="ADMIN_BANNERS.show_banners"
            savedText="ADMIN_BANNERS.banners_status_changed_successfully"
            request="banners:getBannersActiveStatus"
            [(checked)]="isActive"
            [save]="isOn => actions.send('banners:changeBannersStatus', isOn)"
          />
        </app-section>
      }
      <app-resource-list [list]="list">
        @for (slot of slots(); track slot.index) {
          @let banner = slot.bannerData;
          <app-resource-row
            [name]="('ADMIN_BANNERS.banner' | translate) + ' ' + slot.index"
            [detail]="banner?.link?.name ?? ''"
            [image]="{ url: banner?.org }"
            [active]="banner ? banner.active !== false : undefined"
            (open)="navigation.navigateForward('banner-settings', { state: slot })"
          />
        }
      </app-resource-list>
    </app-admin-page>
  `,
})
export default class AdminBannersPage {
  protected readonly actions = inject(AdminActions);
  private readonly bus = screenBus('admin-banners-page');
  protected readonly navigation = inject(NavController);

  private readonly banners = signal<readonly WithId<Banner>[] | undefined>(undefined);
  protected readonly isActive = serverValue<boolean>();
  protected readonly slots = computed(() => {
    const banners = this.banners();
    const find = (index: number) => banners?.find(({ id }) => id === bannerId(index)) ?? null;
    return banners && BANNER_SLOTS.map(index => ({ index, bannerData: find(index) }));
  });

  /** Not a `ResourceList`, because the empty slots have rows too. */
  protected readonly list: ListState = {
    topic: 'banners:getBanners',
    all: this.slots,
    visible: () => this.slots() ?? [],
    end: () => 'nothing',
    load: () => this.load(),
    loadMore: () => {},
  };

  constructor() {
    this.bus.on('banners:publishBanners', banners => this.banners.set(banners));
    this.bus.on('banners:publishBannersActiveStatus', status => this.isActive.set(!!status.isActive));
  }

  ionViewWillEnter(): void {
    this.load();
  }

  private load(): void {
    this.bus.publish('banners:getBannersActiveStatus');
    this.bus.publish('banners:getBanners');
  }
}
