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
import { LocalStore } from '#app/platform/storage/local-store';
import { SharedService } from './shared.service.ts';

interface ReferralLink {
  status: boolean;
  referralLink: string;
}

/** Links to products and from friends: passed on from here, and followed when they open the app. */
@Service()
export class SharedLinks {
  private readonly address = inject(BACKEND_URL);
  private readonly errors = inject(ErrorLog);
  private readonly functions = inject(Functions);
  private readonly incoming = inject(IncomingLinks);
  private readonly labels = inject(LabelService);
  private readonly navigation = inject(NavController);
  private readonly shared = inject(SharedService);
  private readonly sheet = inject(ShareSheet);
  private readonly store = inject(LocalStore);

  /** "whatsapp" takes pictures alone. Whether the person went through with it is nobody's business. */
  socialShare(
    message: string | undefined,
    subject: string | undefined,
    file: string | readonly string[] | undefined,
    url: string | undefined,
    mode: 'all' | 'whatsapp',
  ): Promise<void> {
    const pictures = [file ?? []].flat();
    const link = url && new URL(url, this.address).href;
    const shared = mode === 'all' ? { text: message, title: subject, url: link, pictures } : { pictures };
    return this.errors.guard('shared-service:socialShare', () =>
      this.sheet.isThere || !link ? this.sheet.open(shared) : this.copyLink(link),
    );
  }

  private async copyLink(url: string): Promise<void> {
    await copyText(url);
    await this.shared.presentToast(this.labels.labels.USER_REFERRAL.link_copied, 2000, 'above-footer');
  }

  /** From now on; a further call listens in place of the earlier one. */
  handleProductSharing(): void {
    this.incoming.listen(deepLink => {
      if (deepLink.includes('product-details')) void this.navigateToProduct(deepLink);
      else this.setReferralObj(deepLink);
    });
  }

  navigateToProduct(deepLink: string): Promise<void> {
    return this.errors.guard('shared-service:navigateToProduct', async () => {
      this.shared.sharedLinkRouted = true;
      await this.navigation.navigateRoot('product-details', { state: { productId: parseLinkId(deepLink) } });
    });
  }

  /** A friend's link: they are credited when the person becomes a shopper during this run. */
  setReferralObj(deepLink: string): void {
    this.shared.referrer.userId = parseLinkId(deepLink);
  }

  /** For inviting friends. `status` is false when there is none to be had. */
  async generateReferralLinkForSingleUser(): Promise<ReferralLink> {
    const made = await this.errors.guard('shared-service:generateReferralLinkForSingleUser', async () =>
      this.functions.call<ReferralLink>(
        'users-generateReferralLinkForSingleUser',
        await this.store.get('uid'),
      ),
    );
    return made ?? { status: false, referralLink: '' };
  }
}
