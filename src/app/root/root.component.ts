import { Component, inject, signal } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { Functions } from '../platform/cloud/functions.ts';
import { ConfigService } from '../platform/config/config.service.ts';
import { LiveUpdate } from '../platform/device/live-update.ts';
import { PhoneScreen } from '../platform/device/phone-screen.ts';
import { FirstLook } from '../platform/first-look/first-look.ts';
import { IonApp, IonRouterOutlet, Platform } from '../platform/ionic.ts';
import { LabelService } from '../platform/labels/label.service.ts';
import { ErrorLog } from '../platform/log/error-log.ts';
import { LogglyService } from '../platform/log/loggly.service.ts';
import { closeByBackKey } from '../platform/navigation/close-by-back-key.ts';
import { dropStrayCaret } from '../platform/navigation/drop-stray-caret.ts';
import { keepHistoryToItsPerson } from '../platform/navigation/history-of-person.ts';
import { ModalPages } from '../platform/navigation/modal-pages.ts';
import { revealScreens } from '../platform/navigation/reveal-screens.ts';
import { Store } from '../platform/store/store.ts';
import SidemenuPage from '../pages/sidemenu/sidemenu.page.ts';
import { FrontPage } from '../services/widgets/front-page.ts';
import { services } from './services.ts';

/** The frame around all screens, and what happens once at every start. */
@Component({
  selector: 'app-root',
  imports: [IonApp, IonRouterOutlet, SidemenuPage],
  template: `
    <ion-app>
      @if (hasTexts()) {
        <app-sidemenu />
        <ion-router-outlet id="content1" />
      }
    </ion-app>
  `,
})
export class RootComponent {
  /** Screens would otherwise show the names of their labels for a moment. */
  protected readonly hasTexts = signal(false);

  private readonly config = inject(ConfigService);
  private readonly errors = inject(ErrorLog);
  private readonly functions = inject(Functions);
  private readonly labels = inject(LabelService);
  private readonly liveUpdate = inject(LiveUpdate);
  private readonly modalPages = inject(ModalPages);
  private readonly platform = inject(Platform);
  private readonly screen = inject(PhoneScreen);
  private readonly services = services.map(service => inject(service));
  private readonly store = inject(Store);
  private readonly translate = inject(TranslateService);

  constructor() {
    revealScreens();
    closeByBackKey();
    dropStrayCaret();
    inject(FirstLook).keep();
    inject(FrontPage);
    keepHistoryToItsPerson();
    inject(LogglyService); // reports uncaught errors from its creation on
    this.screen.hideSplashBehindFirstPage();
    this.initializeApp();
    this.screen.colourStatusBar('#000000');
  }

  private initializeApp(): void {
    void this.platform.ready().then(() => {
      this.initailzeSubscriptions();
      this.screen.lockPortrait();
      this.screen.lightStatusBarText();
      this.callBackendApis();
      if (this.config.environment.codepush) void this.codePushFunction();
    });
    void this.startLanguage();
  }

  private initailzeSubscriptions(): void {
    for (const service of this.services) service.initializeSubscriptions();
  }

  private async startLanguage(): Promise<void> {
    const chosen = await this.store.get('appLang');
    const language = chosen || this.config.environment.DEFAULT_APP_LANG || 'en';
    if (!chosen) this.translate.setFallbackLang(language);
    this.translate.use(language);
    await this.labels.intializeSubscriptions();
    this.hasTexts.set(true);
  }

  /** Wakes the two functions that the first order will need; nobody reads their answers. */
  private callBackendApis(): void {
    const ignore = () => undefined;
    this.functions.call('cart-getUpdatedCartProducts', '').catch(ignore);
    this.functions.call('orders-getOrderPaymentDetails').catch(ignore);
  }

  private async codePushFunction(): Promise<void> {
    let notice: Promise<HTMLIonModalElement | undefined> | undefined;
    await this.liveUpdate.sync(status => {
      if (status === 'downloading') notice = this.presentCodePushModal();
      if (status !== 'error') return;
      console.error('The new version could not be loaded; the app goes on with its present one.');
      void notice?.then(modal => modal?.dismiss());
    });
  }

  private presentCodePushModal(): Promise<HTMLIonModalElement | undefined> {
    return this.errors.guard('app-root:presentCodePushModal', async () => {
      const modal = await this.modalPages.create('codepush-app-update', { cssClass: 'codepush-modal' });
      await modal.present();
      return modal;
    });
  }
}
