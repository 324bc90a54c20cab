import { Component, inject, signal, viewChild } from '@angular/core';
import { isActive, Router } from '@angular/router';
import { TranslateService } from '@ngx-translate/core';
import { screenBus } from '#app/bus/screen-bus';
import { Functions } from '#app/platform/cloud/functions';
import { Identity } from '#app/platform/cloud/identity';
import { ConfigService } from '#app/platform/config/config.service';
import { AppUpdater } from '#app/platform/device/app-updater';
import { roomForSideMenu } from '#app/platform/device/desktop';
import { SystemUi } from '#app/platform/device/system-ui';
import { IonApp, IonRouterOutlet, IonSplitPane, NavController, Platform } from '#app/platform/ionic';
import { StartupSnapshot } from '#app/platform/startup-snapshot/startup-snapshot';
import { LabelService } from '#app/platform/labels/label.service';
import { ErrorLog } from '#app/platform/log/error-log';
import { LogglyService } from '#app/platform/log/loggly.service';
import { announcePages } from '#app/platform/navigation/announce-pages';
import { closeOverlaysOnBack } from '#app/platform/navigation/close-overlays-on-back';
import { clearStaleSelection } from '#app/platform/navigation/clear-stale-selection';
import { PageProgress } from '#app/platform/navigation/page-progress';
import { scopeHistoryToUser } from '#app/platform/navigation/user-scoped-history';
import { ModalPages } from '#app/platform/navigation/modal-pages';
import { focusOptionsOnArrowKeys } from '#app/platform/navigation/focus-options';
import { nameModalsByTitle } from '#app/platform/navigation/name-modals';
import { restoreAriaAfterOverlays } from '#app/platform/navigation/restore-aria';
import { LocalStore } from '#app/platform/storage/local-store';
import SidemenuPage from '#app/pages/sidemenu/sidemenu.page';
import { CartPricing } from '#app/services/cart/cart-pricing';
import { HomeContent } from '#app/services/widgets/home-content';
import { services } from './services.ts';

/** The app shell. Runs the start-up sequence. */
@Component({
  selector: 'app-root',
  imports: [IonApp, IonRouterOutlet, IonSplitPane, SidemenuPage],
  template: `
    <ion-app>
      @if (labelsLoaded()) {
        <ion-split-pane
          contentId="content1"
          [when]="isStaff() && !isAtTerms() && roomForSideMenu"
          (ionSplitPaneVisible)="menu.setDocked($event.detail.visible)"
        >
          <app-sidemenu #menu />
          <ion-router-outlet id="content1" />
        </ion-split-pane>
      }
    </ion-app>
  `,
})
export class RootComponent {
  /** Pages render only after the labels have loaded, so that raw label keys never flash. */
  protected readonly labelsLoaded = signal(false);
  /** Staff work in the app for hours, so in a wide window their side menu is docked beside the pages. */
  protected readonly isStaff = signal(false);
  protected readonly roomForSideMenu = roomForSideMenu;
  /** Staff can use the app only once they have accepted the terms, so that page shows no menu. */
  protected readonly isAtTerms = isActive('/terms-conditions', inject(Router));

  private readonly config = inject(ConfigService);
  private readonly errors = inject(ErrorLog);
  private readonly functions = inject(Functions);
  private readonly labels = inject(LabelService);
  private readonly liveUpdate = inject(AppUpdater);
  private readonly modalPages = inject(ModalPages);
  private readonly navigation = inject(NavController);
  private readonly outlet = viewChild(IonRouterOutlet);
  private readonly platform = inject(Platform);
  private readonly systemUi = inject(SystemUi);
  private readonly services = services.map(service => inject(service));
  private readonly store = inject(LocalStore);
  private readonly translate = inject(TranslateService);

  constructor() {
    restoreAriaAfterOverlays();
    closeOverlaysOnBack();
    nameModalsByTitle();
    focusOptionsOnArrowKeys();
    announcePages();
    clearStaleSelection();
    inject(PageProgress);
    inject(StartupSnapshot).save();
    inject(HomeContent);
    inject(CartPricing);
    scopeHistoryToUser();
    inject(Identity).followOtherTabs();
    inject(LogglyService); // reports uncaught errors once it is created
    this.systemUi.hideSplashBehindFirstPage(() => this.liveUpdate.confirmStart());
    // Below Ionic's own handler, which goes back to the page below. A page opened by a link or after a form has none.
    this.platform.backButton.subscribeWithPriority(-1, () => {
      if (!this.outlet()?.canGoBack()) void this.navigation.navigateRoot('tabs');
    });
    this.initializeApp();
    this.systemUi.setStatusBarColor('#ffffff');
  }

  private initializeApp(): void {
    void this.platform.ready().then(() => {
      this.initailzeSubscriptions();
      this.systemUi.lockPortrait();
      this.systemUi.darkStatusBarText();
      this.callBackendApis();
      if (this.config.environment.codepush) void this.codePushFunction();
    });
    void this.startLanguage();
    const bus = screenBus('app-root');
    bus.on('auth:roleOnAuthState', role => this.isStaff.set(role !== 'user'));
    bus.on('auth:signedOut', () => this.isStaff.set(false));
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
    this.isStaff.set(((await this.store.get('userRole')) ?? 'user') !== 'user');
    this.labelsLoaded.set(true);
  }

  /** Every app makes these two calls at its start. Without a cart, the server does nothing for them. */
  private callBackendApis(): void {
    const ignore = () => undefined;
    this.functions.call('cart-getUpdatedCartProducts', '').catch(ignore);
    this.functions.call('orders-getOrderPaymentDetails').catch(ignore);
  }

  private async codePushFunction(): Promise<void> {
    let updateModal: Promise<HTMLIonModalElement | undefined> | undefined;
    await this.liveUpdate.sync(status => {
      if (status === 'downloading') updateModal = this.presentCodePushModal();
      if (status !== 'error') return;
      console.error('The update could not be downloaded; continuing with the current version.');
      void updateModal?.then(modal => modal?.dismiss());
    });
  }

  private presentCodePushModal(): Promise<HTMLIonModalElement | undefined> {
    return this.errors.guard('app-root:presentCodePushModal', async () => {
      const modal = await this.modalPages.create('codepush-app-update', {
        cssClass: 'codepush-modal',
        backdropDismiss: false,
      });
      await modal.present();
      return modal;
    });
  }
}
