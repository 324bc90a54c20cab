import { computed, inject, Injectable, signal } from '@angular/core';
import type { Brand } from '#domain/brand/brand';
import type { Category } from '#domain/category/category';
import type { WithId } from '#domain/cloud/values';
import { productEditingPermissions } from '#domain/user/manager-permissions';
import type { Vendor } from '#domain/vendor/vendor';
import { screenBus } from '#app/bus/screen-bus';
import { ConfigService } from '#app/platform/config/config.service';
import { serverValue } from '#app/platform/signals/server-value';
import { LocalStore } from '#app/platform/storage/local-store';
import { ManagerAccess } from '#app/services/shared/manager-access';
import { VendorService } from '#app/services/vendor/vendor.service';

interface EditorUser {
  /** Empty unless the user is a vendor. */
  vendorId: string;
  /** Can create and delete any product. */
  managesProducts: boolean;
  /** Can edit any product. */
  editsProducts: boolean;
}

/** What the product editor offers to the signed-in user. Provided by the page; lists are undefined while loading. */
@Injectable()
export class EditorChoices {
  readonly environment = inject(ConfigService).environment;
  readonly user = signal<EditorUser | undefined>(undefined);
  readonly categories = signal<readonly WithId<Category>[] | undefined>(undefined);
  /** Null if they could not be read. */
  readonly brands = serverValue<readonly WithId<Brand>[] | null>();
  readonly variantTypes = signal<readonly string[] | undefined>(undefined);
  /** Empty unless the user can assign a product to a vendor. Null if they could not be read. */
  readonly vendors = serverValue<readonly WithId<Vendor>[] | null>();
  readonly isFilterActive = serverValue<boolean>();
  readonly isVendor = computed(() => !!this.user()?.vendorId);

  private readonly bus = screenBus('new-product-page');
  private readonly managers = inject(ManagerAccess);
  private readonly store = inject(LocalStore);
  private readonly vendorService = inject(VendorService);
  private ownVendor: Vendor | undefined;
  private isMultiVendorActive = false;
  private vendorsRequest: Promise<void> | undefined;

  constructor() {
    const { bus } = this;
    bus.on('product:publishAllCategoriesForAdmin', list =>
      this.categories.set(this.restrict(list, 'categories')),
    );
    bus.on('product:noCategoryAvailable', list => list === 'admin' && this.categories.set([]));
    bus.on('brands:publishAllBrandsForAdmin', list => this.brands.set(this.restrict(list, 'brands')));
    bus.on('brands:noBrandAvailableForAdmin', () => this.brands.set([]));
    bus.on('variants:publishVariantsTypeData', types => this.variantTypes.set(types.map(({ type }) => type)));
    bus.on('filters:publishActiveStatus', status => this.isFilterActive.set(!!status.active));
    bus.on('vendor:publishActiveStatus', status => {
      this.isMultiVendorActive = !!status.active;
      if (!status.active) this.vendors.set([]);
    });
    bus.on('vendor:publishAllActiveVendors', vendors => this.vendors.set(vendors));
    bus.onFailure('brands:getAllBrandsForAdmin', () => this.brands.update(brands => brands ?? null));
    // The picker reads the filters itself, and says so if there are none.
    bus.onFailure('filters:getActiveStatus', () => this.isFilterActive.update(isActive => isActive ?? true));
  }

  /** Identifies the user first, because a vendor's record restricts the lists. */
  async load(): Promise<void> {
    this.brands.update(brands => brands ?? undefined);
    const user = await this.identifyUser();
    this.user.set(user);
    if (this.environment.multiVendor && !user.vendorId) this.loadVendors();
    else this.vendors.set([]);
    if (user.vendorId) {
      this.ownVendor = await this.vendorService.getVendorData(user.vendorId);
      // The lists stay in their loading states, which offer a retry.
      if (!this.ownVendor) {
        this.bus.publish('requestFailed', 'brands:getAllBrandsForAdmin');
        return this.bus.publish('requestFailed', 'product:getAllCategories');
      }
    }
    this.bus.publish('product:getAllCategories');
    this.bus.publish('brands:getAllBrandsForAdmin');
    this.bus.publish('variants:getVariantsTypeData');
    this.bus.publish('filters:getActiveStatus');
  }

  loadVendors(): void {
    this.vendorsRequest = this.readVendors();
  }

  /**
   * Whether a vendor could be chosen so far, or there is none to choose. Waits for the vendors, and reads them again if that
   * has failed. Add no product otherwise: without a vendor, it is the shop's own.
   */
  async wereVendorsOffered(): Promise<boolean> {
    if (this.vendors()) return true;
    if (this.vendors() === null) this.loadVendors();
    await this.vendorsRequest;
    return this.vendors()?.length === 0;
  }

  /** Ends the live query of the brands. */
  stop(): void {
    this.bus.publish('brands:removeBrandsSubs');
  }

  /** Keeps the records that the user may choose. A vendor's `categories` hold subcategory ids too. */
  restrict<T extends { id: string }>(records: readonly T[], kind: 'categories' | 'brands'): readonly T[] {
    return this.isVendor() ? records.filter(({ id }) => this.ownVendor?.[kind]?.includes(id)) : records;
  }

  private async readVendors(): Promise<void> {
    this.vendors.update(vendors => vendors ?? undefined);
    const { succeeded } = await this.bus.request('vendor:getActiveStatus');
    if (succeeded && this.isMultiVendorActive) await this.bus.request('vendor:getAllActiveVendors');
    this.vendors.update(vendors => vendors ?? null);
  }

  private async identifyUser(): Promise<EditorUser> {
    const [role, managesProducts, editsProducts] = await Promise.all([
      this.store.get('userRole'),
      this.managers.hasPermission('admin-products'),
      this.managers.hasPermission(...productEditingPermissions),
    ]);
    return {
      vendorId: (role === 'vendor' && (await this.store.get('uid'))) || '',
      managesProducts,
      editsProducts,
    };
  }
}
