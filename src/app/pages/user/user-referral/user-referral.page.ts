import { Component, computed, inject, signal } from '@angular/core';
import type { ReferralSettings } from '#domain/wallet/referral-settings';
import { screenBus } from '#app/bus/screen-bus';
import { EmptyStateComponent } from '#app/components/ui/empty-state/empty-state.component';
import { HeroComponent } from '#app/components/ui/hero/hero.component';
import { LoadingStateComponent } from '#app/components/ui/loading-state/loading-state.component';
import { PageHeaderComponent } from '#app/components/ui/page-header/page-header.component';
import { CurrencyPipe } from '#app/components/ui/price/currency.pipe';
import { BACKEND_URL } from '#app/platform/cloud/backend-url';
import { ConfigService } from '#app/platform/config/config.service';
import { IonButton, IonContent, IonFooter, IonIcon, IonToolbar } from '#app/platform/ionic';
import { IonCard } from '#app/platform/ionic-lazy';
import { LabelService } from '#app/platform/labels/label.service';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { serverValue } from '#app/platform/signals/server-value';
import { Dialogs } from '#app/services/dialogs/dialogs';
import { SharedLinks } from '#app/services/shared/shared-links';

const EARNINGS_LABELS = {
  flat: 'USER_REFERRAL.share_and_earn_txt',
  percentage: 'USER_REFERRAL.share_and_earn_txt_percent',
  /** Only the friend gets cashback. */
  none: 'USER_REFERRAL.share_txt',
} as const;

/** Explains the referral program and shares the user's invitation link. */
@Component({
  selector: 'app-user-referral',
  imports: [
    CurrencyPipe,
    EmptyStateComponent,
    HeroComponent,
    IonButton,
    IonCard,
    IonContent,
    IonFooter,
    IonIcon,
    IonToolbar,
    LoadingStateComponent,
    PageHeaderComponent,
    TranslatePipe,
  ],
  templateUrl: './user-referral.page.html',
  styleUrl: './user-referral.page.css',
})
export default class UserReferralPage {
  /** Undefined while loading. Null if the program is not running, so that it promises no cashback. */
  protected readonly settings = signal<ReferralSettings | null | undefined>(undefined);
  /** Undefined until the user has loaded. Empty until the first share creates the link. */
  protected readonly link = signal<string | undefined>(undefined);
  /** Whether another friend earns the user cashback, too. Their number is limited. */
  protected readonly canEarn = serverValue<boolean>();
  protected readonly earningsLabel = computed(
    () => EARNINGS_LABELS[this.canEarn() ? (this.settings()?.referrerCashbackType ?? 'flat') : 'none'],
  );

  private readonly backendUrl = inject(BACKEND_URL);
  private readonly bus = screenBus('user-referral-page');
  private readonly config = inject(ConfigService);
  private readonly dialogs = inject(Dialogs);
  private readonly labels = inject(LabelService);
  private readonly links = inject(SharedLinks);
  private isCreatingLink = false;

  constructor() {
    this.bus.on('referral:publishReferralSettings', settings =>
      this.settings.set(settings.active ? settings : null),
    );
    this.bus.on('user:publishUserInfo', user => this.setLink(user?.referralLink));
  }

  ionViewWillEnter(): void {
    this.load();
  }

  protected load(): void {
    this.bus.publish('referral:getReferralSettings');
    this.bus.publish('user:getUserInfo');
    void this.links.canEarnReferralReward().then(canEarn => this.canEarn.set(canEarn ?? this.canEarn()));
  }

  protected async copyLink(link: string): Promise<void> {
    await this.links.copyLink(link).catch(() => this.dialogs.presentFailure());
  }

  protected async shareApp({ friendCashback }: ReferralSettings): Promise<void> {
    if (this.isCreatingLink) return;
    if (!this.link()) await this.createLink();
    if (!this.link()) {
      const { app_sharing_error } = this.labels.labels.USER_REFERRAL;
      return this.dialogs.presentToast(app_sharing_error, 2000, 'above-footer');
    }

    const { storeName: store, appSharingImg } = this.config.environment;
    const message = this.labels.get('USER_REFERRAL.hey_msg', { store, cashback: friendCashback });
    const subject = this.labels.get('USER_REFERRAL.refer_subject', { store });
    await this.links.socialShare(message, subject, appSharingImg || undefined, this.link(), 'all');
  }

  private async createLink(): Promise<void> {
    this.isCreatingLink = true;
    await this.dialogs.presentLoading();
    const { status, referralLink } = await this.links.generateReferralLinkForSingleUser();
    if (status) this.setLink(referralLink);
    await this.dialogs.dismissLoading();
    this.isCreatingLink = false;
  }

  /** The stored link is relative if the backend does not know its public URL. */
  private setLink(link = ''): void {
    this.link.set(link && new URL(link, this.backendUrl).href);
  }
}
