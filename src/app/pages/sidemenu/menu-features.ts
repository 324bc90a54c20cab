import { computed, inject, Service } from '@angular/core';
import type { FieldPath, RecordIn } from '#domain/cloud/document-types';
import { activeMembership } from '#domain/membership/active-membership';
import { nextPickDropStatus, PICK_DROP_ORDERS } from '#domain/pick-drop/pick-drop-order';
import { isFeatureOn, type ShopFeature } from '#domain/settings/shop-offer';
import { readSettings } from '#domain/settings/read-settings';
import { ServerClock } from '#app/platform/cloud/server-clock';
import { Connectivity } from '#app/platform/cloud/connectivity';
import { Documents } from '#app/platform/cloud/documents';
import { ConfigService } from '#app/platform/config/config.service';
import { NativeApp } from '#app/platform/device/native-app';
import { ErrorLog } from '#app/platform/log/error-log';
import { serverValue } from '#app/platform/signals/server-value';
import { LocalStore } from '#app/platform/storage/local-store';
import type { MenuFeatures } from '#app/platform/storage/stored-values';
import { AdminSettingsService } from '#app/services/admin-settings/admin-settings.service';
import { BrandsService } from '#app/services/brands/brands.service';
import { ContactInfo } from '#app/services/shared/contact-info';
import { ManagerAccess } from '#app/services/shared/manager-access';
import { ShopConnections } from '#app/services/shared/shop-connections';

/**
 * Keeps the features between openings of the menu and between starts of the app, so that the menu opens with all entries in
 * place.
 */
@Service()
export class MenuFeaturesCache {
  private readonly shown = serverValue<MenuFeatures>();
  /** Undefined until the features are known or could not be read. */
  readonly all = computed(() => this.shown() ?? (this.isOffline() ? {} : undefined));

  private readonly app = inject(NativeApp);
  private readonly brands = inject(BrandsService);
  private readonly clock = inject(ServerClock);
  private readonly config = inject(ConfigService);
  private readonly connections = inject(ShopConnections);
  private readonly contact = inject(ContactInfo);
  private readonly documents = inject(Documents);
  private readonly errors = inject(ErrorLog);
  private readonly isOffline = inject(Connectivity).isOffline;
  private readonly managers = inject(ManagerAccess);
  private readonly settings = inject(AdminSettingsService);
  private readonly store = inject(LocalStore);
  private latest: MenuFeatures | undefined;
  private isInUse = false;

  constructor() {
    void this.store.get('menuFeatures').then(stored => stored && this.show({ ...stored, ...this.latest }));
  }

  /** While the open menu is in use, no entry moves under the finger: what has changed is shown the next time. */
  setInUse(isInUse: boolean): void {
    this.isInUse = isInUse;
    if (!isInUse) this.shown.set(this.latest);
  }

  /** Reads all features, and shows them together. One that cannot be read keeps its last value. */
  async refresh(): Promise<void> {
    const { environment } = this.config;
    const loaded = await Promise.all(
      [
        () => this.readStore(),
        () => this.readStoreLink(),
        () => this.readBrands(),
        () => this.readFaq(),
        () => this.readUser(),
        () => this.readReferral(),
        () => this.readPickDrop(),
        () => this.readServices(),
        () => this.readSubscriptions(),
        () => this.readStaffSubscriptions(),
        () => this.readBookings(),
      ].map((read: () => Promise<MenuFeatures>) => this.errors.guard('sidemenu-page:menuOpen', read)),
    );
    const features: MenuFeatures = {
      ...this.latest,
      storeName: environment.storeName,
      isPriceReqFeature: environment.priceReqFeature,
      referralFeature: environment.referralFeature,
    };
    this.show(Object.assign(features, ...loaded) as MenuFeatures);
    await this.store.set('menuFeatures', features);
  }

  private show(features: MenuFeatures): void {
    this.latest = features;
    if (!this.isInUse || !this.all()) this.shown.set(features);
  }

  private isOn(feature: ShopFeature): Promise<boolean> {
    return isFeatureOn(feature, this.documents, this.config.environment);
  }

  private async readStore(): Promise<MenuFeatures> {
    const storeInfo = (await this.store.get('storeInfo')) ?? (await this.settings.getStoreInfo());
    return storeInfo ? { storeInfo } : {};
  }

  private async readStoreLink(): Promise<MenuFeatures> {
    const { appStoreUrl, playstoreUrl } = await readSettings(this.documents, 'settings/app');
    return { storeLink: this.app.isIos ? appStoreUrl : playstoreUrl };
  }

  private async readBrands(): Promise<MenuFeatures> {
    const brands = await this.brands.getAllBrandsForSideMenu();
    return brands ? { brands } : {};
  }

  private async readFaq(): Promise<MenuFeatures> {
    const { faq } = await this.contact.getFaqData();
    return faq ? { hasFaq: faq.length > 0 } : {};
  }

  private async readReferral(): Promise<MenuFeatures> {
    return { isReferralActive: (await readSettings(this.documents, 'settings/referral')).active };
  }

  private async readPickDrop(): Promise<MenuFeatures> {
    await this.connections.load();
    const hasGeocoder = this.connections.hasGeocoder();
    if (hasGeocoder === undefined) return {};
    const isOffered = hasGeocoder && (await this.isOn('pickDrop'));
    return {
      pickDropActive:
        isOffered || (await this.hasOwn(PICK_DROP_ORDERS, 'user.id')) || (await this.hasParcelsToDeliver()),
    };
  }

  private async hasParcelsToDeliver(): Promise<boolean> {
    const [uid, role] = await Promise.all([this.store.get('uid'), this.store.get('userRole')]);
    if (!uid || role !== 'deliveryAgent') return false;
    const isOpen = ['status', 'in', Object.keys(nextPickDropStatus)] as const;
    const where = [['delivery.agentId', '==', uid] as const, isOpen];
    return (await this.documents.list(PICK_DROP_ORDERS, { where, limit: 1 })).length > 0;
  }

  private async readServices(): Promise<MenuFeatures> {
    return {
      isServiceActive: (await this.isOn('services')) || (await this.hasOwn('serviceRequests', 'userId')),
    };
  }

  private async readSubscriptions(): Promise<MenuFeatures> {
    return {
      isSubscriptionActive:
        (await this.isOn('subscriptions')) || (await this.hasOwn('subscriptions', 'userId')),
    };
  }

  /** Staff can end what customers have subscribed to, even while the shop has the feature switched off. */
  private async readStaffSubscriptions(): Promise<MenuFeatures> {
    const hasAny = async () =>
      (await this.managers.hasPermission('product-subscriptions')) &&
      (await this.documents.list('subscriptions', { limit: 1 })).length > 0;
    return { subscriptionFeature: this.config.environment.subscriptionFeature || (await hasAny()) };
  }

  private async readBookings(): Promise<MenuFeatures> {
    const { appointmentFeature } = this.config.environment;
    return { appointmentFeature: appointmentFeature || (await this.hasOwn('appointments', 'user.id')) };
  }

  /** Customers keep access to what they have ordered, even while the shop has the feature switched off. */
  private async hasOwn<Collection extends string>(
    collection: Collection,
    uidField: FieldPath<RecordIn<Collection>>,
  ): Promise<boolean> {
    const [uid, role] = await Promise.all([this.store.get('uid'), this.store.get('userRole')]);
    if (!uid || role !== 'user') return false;
    return (await this.documents.list(collection, { where: [[uidField, '==', uid]], limit: 1 })).length > 0;
  }

  /** Customers keep access to their money and their membership, even while the shop has the feature switched off. */
  private async readUser(): Promise<MenuFeatures> {
    const uid = await this.store.get('uid');
    const [{ active }, user] = await Promise.all([
      readSettings(this.documents, 'settings/wallet'),
      uid ? this.documents.read(`users/${uid}`) : undefined,
    ]);
    const { balance = 0, cashback = 0 } = user?.wallet ?? {};
    const isMember = !!user && !!activeMembership(user, this.clock.now());
    return {
      isWalletActive: active || balance + cashback > 0,
      isMembership: this.config.environment.membership || isMember,
    };
  }
}
