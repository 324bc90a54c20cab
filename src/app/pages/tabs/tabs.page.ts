import { Component, computed, ElementRef, inject, signal, viewChild } from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import { TranslatePipe } from '@ngx-translate/core';
import type { Subscription } from 'rxjs';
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
import { LocalStore } from '#app/platform/storage/local-store';
import { SharedService } from '#app/services/shared/shared.service';
import { roleTabs } from './role-tabs.ts';

/** Two presses of the back key within this time, in milliseconds, leave the app. */
const timePeriodToExit = 2000;

type PageEvent = 'ionViewWillEnter' | 'ionViewDidEnter' | 'ionViewWillLeave' | 'ionViewDidLeave';

@Component({
  selector: 'app-tabs',
  imports: [IonBadge, IonIcon, IonLabel, IonTabBar, IonTabButton, IonTabs, TranslatePipe],
  template: `
    @for (person of [person()]; track person) {
      <ion-tabs (ionTabsDidChange)="rememberTab($event.tab)">
        @if (tabs().length) {
          <ion-tab-bar slot="bottom" [selectedTab]="openTab()">
            @for (tab of tabs(); track tab.path) {
              <ion-tab-button [tab]="tab.path">
                <ion-icon [name]="tab.path === openTab() ? tab.icon : tab.icon + '-outline'" />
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
  protected readonly role = signal('');
  /** Changes when somebody leaves, so that the next person gets tab pages without a memory. */
  protected readonly person = signal(0);
  protected readonly openTab = signal('shop-categories');
  protected readonly unreadAdminMsgs = signal<number | '99+'>(0);
  protected readonly tabs = computed(() => roleTabs(this.role()).filter(tab => this.hasPage(tab.path)));

  private readonly app = inject(NativeApp);
  private readonly bus = screenBus('tabs-page');
  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly ionTabs = viewChild.required(IonTabs);
  private readonly labels = inject(LabelService);
  private readonly navigation = inject(NavController);
  private readonly platform = inject(Platform);
  private readonly route = inject(ActivatedRoute);
  private readonly shared = inject(SharedService);
  private readonly store = inject(LocalStore);
  private backKey: Subscription | undefined;
  private lastTimeBackPress = 0;
  private wasCovered = false;

  constructor() {
    this.bus.on('auth:roleOnAuthState', role => this.role.set(role));
    this.bus.on('chat:publishUnreadMsgOfAdmin', (count = 0) =>
      this.unreadAdminMsgs.set(count > 99 ? '99+' : count),
    );
    this.bus.on('auth:signedOut', () => this.person.update(person => person + 1));
    this.bus.on('makeUnreadAdminMsgsZero', () => {
      this.unreadAdminMsgs.set(0);
      this.role.set('');
    });
    void this.showStoredPerson();
  }

  ionViewWillEnter(): void {
    this.tellOpenTab('ionViewWillEnter');
    this.backKey = this.platform.backButton.subscribeWithPriority(0, () => this.goBack());
  }

  ionViewDidEnter(): void {
    this.tellOpenTab('ionViewDidEnter');
  }

  ionViewWillLeave(): void {
    this.wasCovered = true;
    this.tellOpenTab('ionViewWillLeave');
    this.backKey?.unsubscribe();
  }

  ionViewDidLeave(): void {
    this.tellOpenTab('ionViewDidLeave');
  }

  protected rememberTab(tab: string): void {
    this.openTab.set(tab);
    void this.store.set('tabsRoute', tab);
  }

  private async showStoredPerson(): Promise<void> {
    const [uid, role] = await Promise.all([this.shared.getStorageUid(), this.shared.getStorageRole()]);
    this.role.update(told => told || role || '');
    if (uid) this.bus.publish('chat:getUnreadMsgOfAdmin', uid);
  }

  private hasPage(path: string): boolean {
    return !!this.route.routeConfig?.children?.some(page => page.path === path);
  }

  /** One tab to the left; on the home tab out of the app, when it was meant. */
  private async goBack(): Promise<void> {
    const { outlet } = this.ionTabs();
    if (this.openTab() !== 'shop-categories') {
      const place = this.tabs().findIndex(({ path }) => path === this.openTab());
      if (place > 0) await this.navigation.navigateRoot(`tabs/tabs/${this.tabs()[place - 1].path}`);
    } else if (outlet.canGoBack()) {
      await outlet.pop();
    } else if (Date.now() - this.lastTimeBackPress < timePeriodToExit) {
      await this.app.exit();
    } else {
      this.lastTimeBackPress = Date.now();
      const { exit_app_msg } = this.labels.labels.TABS;
      await this.shared.presentToast(exit_app_msg, timePeriodToExit, 'exit-app-toast');
    }
  }

  /**
   * Ionic tells only the tab bar when another screen covers it or goes away again. The open tab page hears its
   * very first entry from Ionic itself.
   */
  private tellOpenTab(event: PageEvent): void {
    if (!this.wasCovered) return;
    const openPage = this.host.querySelector('ion-router-outlet > .ion-page:not(.ion-page-hidden)');
    openPage?.dispatchEvent(new CustomEvent(event));
  }
}
