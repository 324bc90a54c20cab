import { inject, Service, signal } from '@angular/core';
import type { WithId } from '#domain/cloud/values';
import { isFeatureOn } from '#domain/settings/shop-offer';
import { readSettings, withDefaults } from '#domain/settings/read-settings';
import type { UserPlace, Vendor } from '#domain/vendor/vendor';
import { Documents } from '#app/platform/cloud/documents';
import { ConfigService } from '#app/platform/config/config.service';
import { ErrorLog } from '#app/platform/log/error-log';
import { ModalPages } from '#app/platform/navigation/modal-pages';
import { serverValue } from '#app/platform/signals/server-value';
import { LocalStore } from '#app/platform/storage/local-store';
import { sharedRequest } from '../shared/shared-request.ts';
import { singleVendorSettings, type VendorSettings } from './vendor-settings.ts';

const FEATURE_PATH = 'features/multiVendor';
const VENDORS_PATH = `${FEATURE_PATH}/vendors` as const;
const isExclusive = { where: [['isExclusive', '==', true]] } as const;
const NO_LOCATION: UserPlace = { place: '', lat: null, lng: null };

@Service()
export class VendorService {
  /** Undefined until they are known, or could not be read. */
  readonly vendorSettings = serverValue<VendorSettings>();
  /** The customer's chosen location, used to filter vendors by distance. */
  readonly userPlace = signal(NO_LOCATION);

  /** Followed while the app is open. Undefined until they are known. */
  private exclusiveVendors: readonly string[] | undefined;
  private isMultiVendorActive: boolean | undefined;
  private isFollowing = false;
  private readonly config = inject(ConfigService);
  private readonly documents = inject(Documents);
  private readonly errors = inject(ErrorLog);
  private readonly modalPages = inject(ModalPages);
  private readonly store = inject(LocalStore);
  private readonly loadExclusiveVendors = sharedRequest(() =>
    this.errors.guard('vendor-service:getExclusiveVendors', async () => {
      if (!(await isFeatureOn('multiVendor', this.documents, this.config.environment))) return [];
      return toIds(await this.documents.list(VENDORS_PATH, isExclusive));
    }),
  );

  /** `vendorId` defaults to the signed-in vendor. */
  getVendorData(vendorId?: string): Promise<WithId<Vendor> | undefined> {
    return this.errors.guard('vendor-service:getVendorData', async () => {
      const id = vendorId ?? (await this.store.get('uid'));
      return id ? this.documents.read(`${VENDORS_PATH}/${id}`) : undefined;
    });
  }

  /** Returns whether the write succeeded. */
  updateVendorInfo(vendorId: string, fields: Partial<Vendor>): Promise<boolean> {
    return this.errors.succeeds('vendor-service:updateVendorInfo', () =>
      this.documents.update(`${VENDORS_PATH}/${vendorId}`, fields),
    );
  }

  /** For pages that show products. The home tab has already loaded the settings, unless the app started on such a page. */
  ensureSettingsLoaded(): void {
    if (!this.vendorSettings()?.isMultiVendorAvailable) void this.getMultiVendorSettings();
  }

  /** Loads the multi-vendor settings into `vendorSettings`. They stay as they are if the feature is disabled. */
  async getMultiVendorSettings(): Promise<void> {
    await this.errors.guard('vendor-service:getMultiVendorSettings', async () => {
      if (!this.config.environment.multiVendor) return;
      const settings = await readSettings(this.documents, FEATURE_PATH);
      const { active, showVendorInfo, vendorKmBased, vendorKmDistance } = settings;
      if (!active) return;
      const place = await this.store.get('userPlace');
      this.userPlace.set(place ?? NO_LOCATION);
      this.vendorSettings.set({
        isMultiVendorAvailable: true,
        showVendorInfo,
        vendorBasedOnKm: vendorKmBased,
        vendorDistance: vendorKmDistance,
      });
      if (vendorKmBased && !place) await this.openPlaceModal();
    });
    this.vendorSettings.update(settings => settings ?? singleVendorSettings);
  }

  /** With the action "showClose", the customer can close the modal without changing the location. */
  async openPlaceModal(action = ''): Promise<void> {
    await this.modalPages.open('place-modal', { backdropDismiss: false, componentProps: { action } });
  }

  async saveLocation(place: UserPlace): Promise<void> {
    this.userPlace.set(place);
    await this.store.set('userPlace', place);
  }

  /**
   * Returns the ids of the vendors whose products cannot share a cart with others. From the first call on, it follows the shop's
   * changes. After a failure it returns none, because the server checks every order.
   */
  async getExclusiveVendors(): Promise<readonly string[]> {
    if (!this.config.environment.multiVendor) return [];
    this.followExclusiveVendors();
    const { exclusiveVendors, isMultiVendorActive } = this;
    // A live query waits for a connection, which may take longer than a customer does.
    if (!exclusiveVendors || isMultiVendorActive === undefined)
      return (await this.loadExclusiveVendors()) ?? [];
    return isMultiVendorActive ? exclusiveVendors : [];
  }

  private followExclusiveVendors(): void {
    if (this.isFollowing) return;
    this.isFollowing = true;
    this.documents.watch(VENDORS_PATH, isExclusive, vendors => void (this.exclusiveVendors = toIds(vendors)));
    this.documents.watchOne(
      FEATURE_PATH,
      stored => void (this.isMultiVendorActive = withDefaults(FEATURE_PATH, stored).active),
    );
  }
}

const toIds = (vendors: readonly WithId<Vendor>[]) => vendors.map(({ id }) => id);
