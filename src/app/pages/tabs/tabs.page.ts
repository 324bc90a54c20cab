import { Component, computed, ElementRef, inject, signal, viewChild } from '@angular/core';
import type { Subscription } from 'rxjs';
import type { Role } from '#domain/user/role';
import { screenBus } from '#app/bus/screen-bus';
import { NativeApp } from '#app/platform/device/native-app';
import {
  IonBadge,
  IonIcon,
  IonLabel,
  IonTabBar,
  IonTabButton,
  IonTabs,
  NavController,
  Platform,
} from '#app/platform/ionic';
import { LabelService } from '#app/platform/labels/label.service';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { LocalStore } from '#app/platform/storage/local-store';
import { SignInGate } from '#app/services/auth/sign-in-gate';
import { Dialogs } from '#app/services/dialogs/dialogs';
import { roleTabs } from './role-tabs.ts';

/** Two back button presses within this many milliseconds exit the app. */
const timePeriodToExit = 2000;

type PageEvent = 'ionViewWillEnter' | 'ionViewDidEnter' | 'ionViewWillLeave' | 'ionViewDidLeave';

@Component({
  selector: 'app-tabs',
  imports: [IonBadge, IonIcon, IonLabel, IonTabBar, IonTabButton, IonTabs, TranslatePipe],
  template: `
    @for (key of [sessionKey()]; track key) {
      <ion-tabs (ionTabsDidChange)="rememberTab($event.tab)">
        @if (tabs().length) {
          <ion-tab-bar slot="bottom" [selectedTab]="activeTab()">
            @for (tab of tabs(); track tab.path) {
              <ion-tab-button [tab]="tab.path" [href]="'/tabs/tabs/' + tab.path">
                <ion-icon
                  [name]="tab.path === activeTab() ? tab.icon : tab.icon + '-outline'"
                  aria-hidden="true"
                />
                <ion-label>{{ tab.label | translate }}</ion-label>
                @if (tab.showsUnread && unreadAdminMsgs()) {
                  <ion-badge color="primary">{{ unreadAdminMsgs() }}</ion-badge>
                }
              </ion-tab-button>
            }
          </ion-tab-bar>
        }
      </ion-tabs>
    }
  `,
})
export default class TabsPage {
  protected readonly role = signal<Role | ''>('');
  /** Incremented on sign-out to recreate the tab pages, so that the next user sees none of their state. */
  protected readonly sessionKey = signal(0);
  protected readonly activeTab = signal('shop-categories');
  protected readonly unreadAdminMsgs = signal<number | '99+'>(0);
  protected readonly tabs = computed(() => roleTabs(this.role()));

  private readonly app = inject(NativeApp);
  private readonly bus = screenBus('tabs-page');
  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly ionTabs = viewChild.required(IonTabs);
  private readonly dialogs = inject(Dialogs);
  private readonly labels = inject(LabelService);
  private readonly navigation = inject(NavController);
  private readonly platform = inject(Platform);
  private readonly signInGate = inject(SignInGate);
  private readonly store = inject(LocalStore);
  private backButtonSubscription: Subscription | undefined;
  private lastTimeBackPress = 0;
  private wasCovered = false;

  constructor() {
    this.bus.on('auth:roleOnAuthState', role => this.role.set(role));
    this.bus.on('chat:publishUnreadMsgOfAdmin', (count = 0) =>
      this.unreadAdminMsgs.set(count > 99 ? '99+' : count),
    );
    this.bus.on('auth:signedOut', () => this.sessionKey.update(key => key + 1));
    this.bus.on('makeUnreadAdminMsgsZero', () => {
      this.unreadAdminMsgs.set(0);
      this.role.set('');
    });
    void this.loadStoredUser();
  }

  ionViewWillEnter(): void {
    this.forwardToActiveTab('ionViewWillEnter');
    this.backButtonSubscription = this.platform.backButton.subscribeWithPriority(0, () => this.goBack());
  }

  ionViewDidEnter(): void {
    this.forwardToActiveTab('ionViewDidEnter');
  }

  ionViewWillLeave(): void {
    this.wasCovered = true;
    this.forwardToActiveTab('ionViewWillLeave');
    this.backButtonSubscription?.unsubscribe();
  }

  ionViewDidLeave(): void {
    this.forwardToActiveTab('ionViewDidLeave');
  }

  protected rememberTab(tab: string): void {
    this.activeTab.set(tab);
    void this.store.set('tabsRoute', tab);
  }

  private async loadStoredUser(): Promise<void> {
    const [uid, role] = await Promise.all([
      this.signInGate.getStorageUid(),
      this.signInGate.getStorageRole(),
    ]);
    this.role.update(current => current || role || '');
    if (uid) this.bus.publish('chat:getUnreadMsgOfAdmin', uid);
  }

  /** Moves one tab to the left. On the home tab, a second press exits the app. */
  private async goBack(): Promise<void> {
    const { outlet } = this.ionTabs();
    if (this.activeTab() !== 'shop-categories') {
      const index = this.tabs().findIndex(({ path }) => path === this.activeTab());
      if (index > 0) await this.navigation.navigateRoot(`tabs/tabs/${this.tabs()[index - 1].path}`);
    } else if (outlet.canGoBack()) {
      await outlet.pop();
    } else if (Date.now() - this.lastTimeBackPress < timePeriodToExit) {
      await this.app.exit();
    } else {
      this.lastTimeBackPress = Date.now();
      const { exit_app_msg } = this.labels.labels.TABS;
      await this.dialogs.presentToast(exit_app_msg, timePeriodToExit, 'exit-app-toast');
    }
  }

  /**
   * Forwards a lifecycle event to the active tab page. When another page covers or uncovers the tabs, Ionic notifies
   * only this component. The first entry is not forwarded, because Ionic sends that one to the tab page itself.
   */
  private forwardToActiveTab(event: PageEvent): void {
    if (!this.wasCovered) return;
    const activePage = this.host.querySelector('ion-router-outlet > .ion-page:not(.ion-page-hidden)');
    activePage?.dispatchEvent(new CustomEvent(event));
  }
}
