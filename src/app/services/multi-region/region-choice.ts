import { computed, inject, Service, signal } from '@angular/core';
import type { WithId } from '#domain/cloud/values';
import type { MultiRegionSettings, NearestRegion, Region } from '#domain/region/region';
import type { SelectedRegion } from '#domain/region/selected-region';
import { Bus } from '#app/bus/bus';
import { Connectivity } from '#app/platform/cloud/connectivity';
import { ConfigService } from '#app/platform/config/config.service';
import { DeviceLocation } from '#app/platform/device/device-location';
import { LabelService } from '#app/platform/labels/label.service';
import { ModalPages } from '#app/platform/navigation/modal-pages';
import { LocalStore } from '#app/platform/storage/local-store';
import { Dialogs } from '../dialogs/dialogs.ts';
import { Gps } from '../shared/gps.ts';
import { MultiRegionService } from './multi-region.service.ts';

/** How long the loading indicator stays at most, even if the lookup has not finished. */
const LOADING_TIMEOUT_MS = 20_000;

/** Why the region modal opens. Only "close" can be dismissed without a selection. */
type RegionModalMode = 'close' | 'not_close' | 'region_deleted';

/** Manages the customer's region in a multi-region shop: either selected by hand or the nearest by GPS. */
@Service()
export class RegionChoice {
  /** The region shown in the header. Comes from local storage until the server responds. */
  readonly region = signal<SelectedRegion | null>(null);
  readonly regionType = signal<NonNullable<MultiRegionSettings['regionType']>>('pincodes');
  readonly text = computed(() => [this.region()?.name, this.region()?.pincode].filter(Boolean).join(', '));

  private readonly bus = inject(Bus);
  private readonly config = inject(ConfigService);
  private readonly connectivity = inject(Connectivity);
  private readonly dialogs = inject(Dialogs);
  private readonly gps = inject(Gps);
  private readonly labels = inject(LabelService);
  private readonly modalPages = inject(ModalPages);
  private readonly position = inject(DeviceLocation);
  private readonly service = inject(MultiRegionService);
  private readonly store = inject(LocalStore);
  private regions: readonly WithId<Region>[] = [];
  /** Set once the server has said that there is nothing to choose from. */
  private hasNoRegions = false;

  async restoreFromStorage(): Promise<void> {
    if (this.config.environment.multiRegion) this.region.set((await this.store.get('region')) ?? null);
  }

  followStatus({ active, regionType }: MultiRegionSettings): void {
    this.hasNoRegions = !active;
    if (regionType) this.regionType.set(regionType);
  }

  async followRegions(regions: readonly WithId<Region>[]): Promise<void> {
    this.regions = regions;
    this.hasNoRegions = !regions.length;
    await this.followNewName();
    return regions.length ? this.checkUserRegion() : this.clearRegion();
  }

  /**
   * Asks for the region before the customer buys something. Who came by a link has not seen the first page, which asks for it
   * otherwise.
   */
  async ensureChosen(): Promise<void> {
    const isKnown =
      !this.config.environment.multiRegion || this.service.regionEvSubscribed || this.hasNoRegions;
    // Without a connection, the order summary finds what the region does not have.
    if (isKnown || this.connectivity.isOffline()) return;
    const status = await this.service.readStatus();
    if (!status) return;
    this.followStatus(status);
    const regions = status.active ? await this.service.readActiveRegions() : undefined;
    if (regions) await this.followRegions(regions);
  }

  change(): Promise<void> {
    return this.openRegionModal('close');
  }

  /** Shows the customer's region under its new name after staff have renamed it. */
  private async followNewName(): Promise<void> {
    const stored = await this.store.get('region');
    const name = this.regions.find(({ id }) => id === stored?.id)?.name;
    if (!stored || !name || name === stored.name) return;
    await this.store.set('region', { ...stored, name });
    this.region.update(region => region && { ...region, name });
  }

  /** Runs once per app launch and after each sign-in. */
  private async checkUserRegion(): Promise<void> {
    if (this.service.regionEvSubscribed) return;
    this.service.regionEvSubscribed = true;
    if ((await this.store.get('userRole')) !== 'user') return;
    const stored = await this.store.get('region');
    if (!stored) await this.openRegionModal('not_close');
    else if (!this.regions.some(({ id }) => id === stored.id)) await this.openRegionModal('region_deleted');
    else this.region.set(stored);
  }

  private async openRegionModal(mode: RegionModalMode): Promise<void> {
    if (this.regionType() === 'area') return this.selectNearestRegion();
    const chosen: SelectedRegion | undefined = await this.modalPages.open('region-modal', {
      cssClass: ['region-modal', 'auto-height'],
      backdropDismiss: mode === 'close',
      componentProps: {
        regions: this.regions,
        closeIcon: mode === 'close',
        isRegionDeleted: mode === 'region_deleted',
        regionType: this.regionType(),
      },
    });
    if (chosen) this.setRegion(chosen);
  }

  private async selectNearestRegion(): Promise<void> {
    const { SHOP_CATEGORIES } = this.labels.labels;
    await this.dialogs.presentLoading(LOADING_TIMEOUT_MS, SHOP_CATEGORIES.getting_nearest_store_location);
    const { status, deliverable, region } = await this.requestNearestRegion();
    await this.dialogs.dismissLoading();
    if (status !== 'success') return this.offerRetry();
    if (deliverable && region) {
      const { id, name, vendorId = null } = region;
      const nearest: SelectedRegion = { id, name, pincode: null, vendorId };
      await this.store.set('region', nearest);
      return this.setRegion(nearest);
    }
    this.region.set(null);
    await this.store.set('region', null);
    await this.dialogs.exitAppAlert(SHOP_CATEGORIES.not_delivering_in_your_location_msg);
  }

  private async requestNearestRegion(): Promise<NearestRegion> {
    const failure: NearestRegion = { status: 'failure' };
    const isAllowed =
      (await this.gps.gps()) === 'success' ||
      // Request the permission: without a location the customer cannot use the shop.
      (await this.gps.checkGPSPermission({ requestPermission: true })) === 'success';
    if (!isAllowed) return failure;
    const position = await this.position.read().catch(() => undefined);
    return position ? this.service.getNearestStoreRegion(position, this.regions) : failure;
  }

  private async offerRetry(): Promise<void> {
    const { SHARED, SHOP_CATEGORIES } = this.labels.labels;
    await this.dialogs.presentDialog({
      tone: 'failure',
      message: SHOP_CATEGORIES.issue_in_getting_nearest_store_location,
      backdropDismiss: false,
      buttons: [SHARED.retry],
    });
    await this.selectNearestRegion();
  }

  /** With every region switched off there is nothing to choose from, and the whole catalog is shown. */
  private async clearRegion(): Promise<void> {
    if (!(await this.store.get('region'))) return;
    await this.store.set('region', null);
    this.setRegion(null);
  }

  private setRegion(region: SelectedRegion | null): void {
    this.region.set(region);
    this.bus.publish('multi-region:regionChanged');
  }
}
