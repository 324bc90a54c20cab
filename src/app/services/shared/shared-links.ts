import { inject, Service } from '@angular/core';
import { idIn } from '#domain/links/deep-link';
import { BackendAddress } from '../../platform/cloud/backend-address.ts';
import { Functions } from '../../platform/cloud/functions.ts';
import { copyText } from '../../platform/device/copy-text.ts';
import { IncomingLinks } from '../../platform/device/incoming-links.ts';
import { ShareSheet } from '../../platform/device/share-sheet.ts';
import { NavController } from '../../platform/ionic.ts';
import { LabelService } from '../../platform/labels/label.service.ts';
import { ErrorLog } from '../../platform/log/error-log.ts';
import { Store } from '../../platform/store/store.ts';
import { SharedService } from './shared.service.ts';

interface ReferralLink {
  status: boolean;
  referralLink: string;
}

/** Links to products and from friends: passed on from here, and followed when they open the app. */
@Service()
export class SharedLinks {
  private readonly address = inject(BackendAddress);
  private readonly errors = inject(ErrorLog);
  private readonly functions = inject(Functions);
  private readonly incoming = inject(IncomingLinks);
  private readonly labels = inject(LabelService);
  private readonly navigation = inject(NavController);
  private readonly shared = inject(SharedService);
  private readonly sheet = inject(ShareSheet);
  private readonly store = inject(Store);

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
      await this.navigation.navigateRoot('product-details', { state: { productId: idIn(deepLink) } });
    });
  }

  /** A friend's link: they are credited when the person becomes a shopper during this run. */
  setReferralObj(deepLink: string): void {
    this.shared.referrer.userId = idIn(deepLink);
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
