import { inject, Service } from '@angular/core';
import { parseLinkId } from '#domain/links/deep-link';
import { BACKEND_URL } from '#app/platform/cloud/backend-url';
import { Functions } from '#app/platform/cloud/functions';
import { copyText } from '#app/platform/device/copy-text';
import { IncomingLinks } from '#app/platform/device/incoming-links';
import { ShareSheet } from '#app/platform/device/share-sheet';
import { NavController } from '#app/platform/ionic';
import { LabelService } from '#app/platform/labels/label.service';
import { ErrorLog } from '#app/platform/log/error-log';
import { ModalPages } from '#app/platform/navigation/modal-pages';
import { LocalStore } from '#app/platform/storage/local-store';
import { Dialogs } from '../dialogs/dialogs.ts';

interface ReferralLink {
  status: boolean;
  referralLink: string;
}

/** Shares product and referral links, and handles them when they open the app. */
@Service()
export class SharedLinks {
  private readonly backendUrl = inject(BACKEND_URL);
  private readonly dialogs = inject(Dialogs);
  private readonly errors = inject(ErrorLog);
  private readonly functions = inject(Functions);
  private readonly incoming = inject(IncomingLinks);
  private readonly labels = inject(LabelService);
  private readonly modalPages = inject(ModalPages);
  private readonly navigation = inject(NavController);
  private readonly sheet = inject(ShareSheet);
  private readonly store = inject(LocalStore);

  /** The "whatsapp" mode shares images only. Does not report whether the user completed the share. */
  socialShare(
    message: string | undefined,
    subject: string | undefined,
    file: string | readonly string[] | undefined,
    url: string | undefined,
    mode: 'all' | 'whatsapp',
  ): Promise<void> {
    const imageUrls = [file ?? []].flat();
    const link = url && new URL(url, this.backendUrl).href;
    const content = mode === 'all' ? { text: message, title: subject, url: link, imageUrls } : { imageUrls };
    return this.errors.guard('shared-service:socialShare', () =>
      this.sheet.isSupported || !link ? this.sheet.open(content) : this.copyLink(link),
    );
  }

  async copyLink(url: string): Promise<void> {
    await copyText(url);
    await this.dialogs.presentToast(this.labels.labels.USER_REFERRAL.link_copied, 2000, 'above-footer');
  }

  /** Starts listening for deep links. A later call replaces the listener. */
  handleProductSharing(): void {
    this.incoming.listen(deepLink =>
      deepLink.includes('product-details') ? this.navigateToProduct(deepLink) : this.setReferralObj(deepLink),
    );
  }

  navigateToProduct(deepLink: string): Promise<void> {
    return this.errors.guard('shared-service:navigateToProduct', async () => {
      await this.modalPages.closeDismissible();
      await this.navigation.navigateRoot('product-details', { state: { productId: parseLinkId(deepLink) } });
    });
  }

  /** Saves the referrer, who is credited if the next sign-in on this device is a registration. */
  setReferralObj(deepLink: string): Promise<void> {
    return this.errors.guard('shared-service:setReferralObj', () =>
      this.store.set('referrer', { userId: parseLinkId(deepLink) }),
    );
  }

  /** Returns whether another friend earns the user cashback, or undefined if the server cannot be reached. */
  canEarnReferralReward(): Promise<boolean | undefined> {
    return this.errors.guard('shared-service:canEarnReferralReward', () =>
      this.functions.call('referral-canEarnReward'),
    );
  }

  /** Returns the user's referral link. `status` is false if none is available. */
  async generateReferralLinkForSingleUser(): Promise<ReferralLink> {
    const result = await this.errors.guard('shared-service:generateReferralLinkForSingleUser', async () =>
      this.functions.call('users-generateReferralLinkForSingleUser', (await this.store.get('uid')) ?? ''),
    );
    return result ?? { status: false, referralLink: '' };
  }
}
