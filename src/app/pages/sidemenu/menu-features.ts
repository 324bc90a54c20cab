import { inject, Service, signal } from '@angular/core';
import type { Brand } from '#domain/brand/brand';
import type { WithId } from '#domain/cloud/values';
import type { FeatureSwitch } from '#domain/settings/feature-switch';
import type { AppSettings } from '#domain/settings/shop-documents';
import type { StoreSettings } from '#domain/settings/store-settings';
import { Documents } from '#app/platform/cloud/documents';
import { ConfigService } from '#app/platform/config/config.service';
import { NativeApp } from '#app/platform/device/native-app';
import { ErrorLog } from '#app/platform/log/error-log';
import { LocalStore } from '#app/platform/storage/local-store';
import { BrandsService } from '#app/services/brands/brands.service';
import { ContactInfo } from '#app/services/shared/contact-info';

/** What the shop has, as far as the side menu tells of it. What is not known yet counts as missing. */
export interface MenuFeatures {
  storeName?: string;
  storeInfo?: StoreSettings;
  /** Where phones of this kind get the app. */
  storeLink?: string;
  /** Those that are shown to the shopper. */
  brands?: readonly WithId<Brand>[];
  hasFaq?: boolean;
  isPriceReqFeature?: boolean;
  isMembership?: boolean;
  appointmentFeature?: boolean;
  isServiceActive?: boolean;
  isWalletActive?: boolean;
  subscriptionFeature?: boolean;
  pickDropActive?: boolean;
  isReferralActive?: boolean;
  referralFeature?: boolean;
}

/** Keeps them from one opening of the menu to the next, so that it opens complete. */
@Service()
export class MenuFeaturesCache {
  private readonly known = signal<MenuFeatures>({});
  readonly all = this.known.asReadonly();

  private readonly app = inject(NativeApp);
  private readonly brands = inject(BrandsService);
  private readonly config = inject(ConfigService);
  private readonly contact = inject(ContactInfo);
  private readonly documents = inject(Documents);
  private readonly errors = inject(ErrorLog);
  private readonly store = inject(LocalStore);

  /** Each fact shows as soon as it is there. */
  async refresh(): Promise<void> {
    const { environment } = this.config;
    this.learn({
      storeName: environment.storeName,
      isPriceReqFeature: environment.priceReqFeature,
      isMembership: environment.membership,
      appointmentFeature: environment.appointmentFeature,
      referralFeature: environment.referralFeature,
    });
    await Promise.all([
      this.store.get('storeInfo').then(storeInfo => this.learn({ storeInfo })),
      this.brands.getAllBrandsForSideMenu().then(brands => this.learn({ brands })),
      this.contact.getFaqData().then(({ faq = [] }) => this.learn({ hasFaq: faq.length > 0 })),
      this.read<AppSettings>('settings/app').then(links => this.learn({ storeLink: this.linkFor(links) })),
      this.isOn('features/services').then(isServiceActive => this.learn({ isServiceActive })),
      this.isOn('settings/wallet').then(isWalletActive => this.learn({ isWalletActive })),
      this.isOn('settings/referral').then(isReferralActive => this.learn({ isReferralActive })),
      environment.subscriptionFeature &&
        this.isOn('settings/subscription').then(subscriptionFeature => this.learn({ subscriptionFeature })),
      environment.pickDrop &&
        this.isOn('features/pickDrop').then(pickDropActive => this.learn({ pickDropActive })),
    ]);
  }

  private learn(facts: MenuFeatures): void {
    this.known.update(known => ({ ...known, ...facts }));
  }

  private async isOn(path: string): Promise<boolean> {
    const { active, isActive } = (await this.read<FeatureSwitch>(path)) ?? {};
    return active ?? isActive ?? false;
  }

  private linkFor(links: AppSettings | undefined): string | undefined {
    return this.app.isIos ? links?.appStoreUrl : links?.playstoreUrl;
  }

  private read<T extends object>(path: string): Promise<T | undefined> {
    return this.errors.guard('sidemenu-page:menuOpen', () => this.documents.read<T>(path));
  }
}
