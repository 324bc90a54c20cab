import { inject, Service, signal } from '@angular/core';
import type { WithId } from '#domain/cloud/values';
import { isFeatureOn } from '#domain/settings/shop-offer';
import { readSettings } from '#domain/settings/read-settings';
import type { UserPlace, Vendor } from '#domain/vendor/vendor';
import { Documents } from '#app/platform/cloud/documents';
import { ConfigService } from '#app/platform/config/config.service';
import { ErrorLog } from '#app/platform/log/error-log';
import { ModalPages } from '#app/platform/navigation/modal-pages';
import { serverValue } from '#app/platform/signals/server-value';
import { LocalStore } from '#app/platform/storage/local-store';
import { sharedRequest } from '../shared/shared-request.ts';
import { singleVendorSettings, type VendorSettings } from './vendor-settings.ts';

const VENDORS_PATH = 'features/multiVendor/vendors';
const NO_LOCATION: UserPlace = { place: '', lat: null, lng: null };

@Service()
export class VendorService {
  /** Undefined until they are known, or could not be read. */
  readonly vendorSettings = serverValue<VendorSettings>();
  /** The customer's chosen location, used to filter vendors by distance. */
  readonly userPlace = signal(NO_LOCATION);

  private exclusiveVendors: readonly string[] | undefined;
  private readonly config = inject(ConfigService);
  private readonly documents = inject(Documents);
  private readonly errors = inject(ErrorLog);
  private readonly modalPages = inject(ModalPages);
  private readonly store = inject(LocalStore);
  private readonly loadExclusiveVendors = sharedRequest(() =>
    this.errors.guard('vendor-service:getExclusiveVendors', async () => {
      if (!(await isFeatureOn('multiVendor', this.documents, this.config.environment))) return [];
      const exclusive = await this.documents.list(VENDORS_PATH, { where: [['isExclusive', '==', true]] });
      return exclusive.map(({ id }) => id);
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
      const settings = await readSettings(this.documents, 'features/multiVendor');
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
   * Returns the ids of the vendors whose products cannot share a cart with others. Loads them with the first call and caches
   * them. After a failure it returns none, because the server checks every order.
   */
  async getExclusiveVendors(): Promise<readonly string[]> {
    this.exclusiveVendors ??= await this.loadExclusiveVendors();
    return this.exclusiveVendors ?? [];
  }
}
