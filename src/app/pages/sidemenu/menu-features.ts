import { inject, Service, signal } from '@angular/core';
import type { Brand } from '#domain/brand/brand';
import type { WithId } from '#domain/cloud/values';
import { isFeatureOn, type ShopFeature } from '#domain/settings/shop-offer';
import { readSettings } from '#domain/settings/read-settings';
import type { AppSettings } from '#domain/settings/shop-documents';
import type { StoreSettings } from '#domain/settings/store-settings';
import { Documents } from '#app/platform/cloud/documents';
import { ConfigService } from '#app/platform/config/config.service';
import { NativeApp } from '#app/platform/device/native-app';
import { ErrorLog } from '#app/platform/log/error-log';
import { LocalStore } from '#app/platform/storage/local-store';
import { BrandsService } from '#app/services/brands/brands.service';
import { ContactInfo } from '#app/services/shared/contact-info';
import { ShopConnections } from '#app/services/shared/shop-connections';
import { CurrentUser } from '#app/services/user/current-user';

/** The settings and features that affect the side menu. A value that has not loaded yet counts as disabled. */
export interface MenuFeatures {
  storeName?: string;
  storeInfo?: StoreSettings;
  /** The app store URL for this device's platform. */
  storeLink?: string;
  /** The brands visible to the customer. */
  brands?: readonly WithId<Brand>[];
  hasFaq?: boolean;
  isPriceReqFeature?: boolean;
  isMembership?: boolean;
  appointmentFeature?: boolean;
  isServiceActive?: boolean;
  isWalletActive?: boolean;
  subscriptionFeature?: boolean;
  /** The shop's own switch. Staff get their entry without it, because their page is where it is turned on. */
  isSubscriptionActive?: boolean;
  pickDropActive?: boolean;
  isReferralActive?: boolean;
  referralFeature?: boolean;
}

/** Caches the features between openings of the menu, so that it opens with all entries in place. */
@Service()
export class MenuFeaturesCache {
  private readonly features = signal<MenuFeatures>({});
  readonly all = this.features.asReadonly();

  private readonly app = inject(NativeApp);
  private readonly brands = inject(BrandsService);
  private readonly config = inject(ConfigService);
  private readonly connections = inject(ShopConnections);
  private readonly contact = inject(ContactInfo);
  private readonly currentUser = inject(CurrentUser);
  private readonly documents = inject(Documents);
  private readonly errors = inject(ErrorLog);
  private readonly store = inject(LocalStore);

  /** Reloads all features and applies each one as soon as it arrives. */
  async refresh(): Promise<void> {
    const { environment } = this.config;
    this.merge({
      storeName: environment.storeName,
      isPriceReqFeature: environment.priceReqFeature,
      isMembership: environment.membership,
      appointmentFeature: environment.appointmentFeature,
      referralFeature: environment.referralFeature,
      subscriptionFeature: environment.subscriptionFeature,
    });
    await Promise.all([
      this.store.get('storeInfo').then(storeInfo => this.merge({ storeInfo })),
      this.brands.getAllBrandsForSideMenu().then(brands => this.merge({ brands })),
      this.contact.getFaqData().then(({ faq = [] }) => this.merge({ hasFaq: faq.length > 0 })),
      this.readAppSettings().then(links => this.merge({ storeLink: this.appStoreLink(links) })),
      this.refreshFeature('isServiceActive', 'services'),
      this.refreshWallet(),
      this.refreshReferral(),
      this.refreshFeature('isSubscriptionActive', 'subscriptions'),
      this.refreshPickDrop(),
    ]);
  }

  private merge(changes: MenuFeatures): void {
    this.features.update(features => ({ ...features, ...changes }));
  }

  private refreshFeature(entry: keyof MenuFeatures, feature: ShopFeature): Promise<void> {
    return this.errors.guard('sidemenu-page:menuOpen', async () =>
      this.merge({ [entry]: await isFeatureOn(feature, this.documents, this.config.environment) }),
    );
  }

  private refreshPickDrop(): Promise<void> {
    return this.errors.guard('sidemenu-page:menuOpen', async () => {
      await this.connections.load();
      const isOffered = await isFeatureOn('pickDrop', this.documents, this.config.environment);
      this.merge({ pickDropActive: isOffered && !!this.connections.hasGeocoder() });
    });
  }

  /** A failed read keeps the last value, so that entries do not disappear while the device is offline. */
  private refreshReferral(): Promise<void> {
    return this.errors.guard('sidemenu-page:menuOpen', async () => {
      const { active } = await readSettings(this.documents, 'settings/referral');
      this.merge({ isReferralActive: active });
    });
  }

  /** Customers keep access to the money that they have, even while the shop has its wallet switched off. */
  private refreshWallet(): Promise<void> {
    return this.errors.guard('sidemenu-page:menuOpen', async () => {
      const [{ active }, user] = await Promise.all([
        readSettings(this.documents, 'settings/wallet'),
        this.currentUser.uid ? this.documents.read(`users/${this.currentUser.uid}`) : undefined,
      ]);
      const { balance = 0, cashback = 0 } = user?.wallet ?? {};
      this.merge({ isWalletActive: active || balance + cashback > 0 });
    });
  }

  private appStoreLink(links: AppSettings | undefined): string | undefined {
    return this.app.isIos ? links?.appStoreUrl : links?.playstoreUrl;
  }

  private readAppSettings(): Promise<AppSettings | undefined> {
    return this.errors.guard('sidemenu-page:menuOpen', () => readSettings(this.documents, 'settings/app'));
  }
}
