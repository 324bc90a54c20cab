import { Component, computed, inject, signal } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { toSafeExternalUrl } from '#domain/links/external-url';
import { defaultPicture } from '#domain/user/user';
import { screenBus } from '#app/bus/screen-bus';
import { ConfigService } from '#app/platform/config/config.service';
import { NativeApp } from '#app/platform/device/native-app';
import {
  IonButton,
  IonContent,
  IonFooter,
  IonIcon,
  IonItem,
  IonLabel,
  IonList,
  IonMenu,
  MenuController,
  NavController,
} from '#app/platform/ionic';
import { Screens } from '#app/platform/navigation/screens';
import { LocalStore } from '#app/platform/storage/local-store';
import { ManagerAccess } from '#app/services/shared/manager-access';
import { SharedLinks } from '#app/services/shared/shared-links';
import { SharedService } from '#app/services/shared/shared.service';
import { CatalogTreeComponent, type CatalogNode } from './catalog-tree.component.ts';
import { menuEntries, type MenuEntry, type MenuContext, share } from './menu-entries.ts';
import { MenuFeaturesCache } from './menu-features.ts';
import { socialLinks } from './social-links.ts';

/** What stands in brackets below a name; shoppers have no such word. */
const roleLabels: Partial<Record<string, string>> = {
  admin: 'SIDEMENU.admin',
  manager: 'SIDEMENU.manager',
  deliveryAgent: 'SIDEMENU.delivery_agent',
  vendor: 'SIDEMENU.vendor',
};

/** Slides in beside every screen, and shows what stands on the phone at that moment. */
@Component({
  selector: 'app-sidemenu',
  imports: [
    CatalogTreeComponent,
    IonButton,
    IonContent,
    IonFooter,
    IonIcon,
    IonItem,
    IonLabel,
    IonList,
    IonMenu,
    TranslatePipe,
  ],
  templateUrl: './sidemenu.page.html',
  styleUrl: './sidemenu.page.css',
})
export default class SidemenuPage {
  protected readonly role = signal('user');
  protected readonly loginStatus = signal(false);
  protected readonly userName = signal('');
  protected readonly userPic = signal(defaultPicture);
  protected readonly appVersionNumber = signal('');
  protected readonly roleLabel = computed(() => roleLabels[this.role()]);
  protected readonly managerPermissions = signal<readonly string[]>([]);
  protected readonly situation = computed<MenuContext>(() => ({
    ...this.facts.all(),
    role: this.role(),
    isSignedIn: this.loginStatus(),
    permissions: this.managerPermissions(),
  }));
  protected readonly entries = computed(() => menuEntries(this.situation(), this.screens));
  protected readonly socialLinks = computed(() =>
    socialLinks(this.facts.all().storeInfo ?? {}, this.config.environment),
  );
  protected readonly outsideLink = toSafeExternalUrl;
  protected cameToRest = () => {};

  private readonly app = inject(NativeApp);
  private readonly bus = screenBus('sidemenu-page');
  private readonly config = inject(ConfigService);
  private readonly facts = inject(MenuFeaturesCache);
  private readonly links = inject(SharedLinks);
  private readonly managers = inject(ManagerAccess);
  private readonly menu = inject(MenuController);
  private readonly navigation = inject(NavController);
  private readonly screens = inject(Screens);
  private readonly shared = inject(SharedService);
  private readonly store = inject(LocalStore);
  private sliding?: Promise<void>;

  constructor() {
    this.bus.on('auth:signedOut', () => {
      this.show();
      return this.menu.close(); // the shop may have ended the session
    });
  }

  /** Only where it is a page of its own, with nothing else to see. */
  ionViewDidEnter(): void {
    void this.menu.open();
  }

  protected async menuOpen(): Promise<void> {
    this.sliding = new Promise(resolve => (this.cameToRest = resolve));
    void this.facts.refresh();
    this.show(
      ...(await Promise.all([
        this.store.get('uid'),
        this.store.get('userRole'),
        this.store.get('userName'),
        this.store.get('userPic'),
      ])),
    );
    this.appVersionNumber.set(await this.app.version());
    if (this.role() === 'manager') this.managerPermissions.set(await this.grantedToManager());
  }

  /** Ionic does not close a menu that is still sliding in, however soon somebody has chosen from it. */
  private async close(): Promise<void> {
    await this.sliding;
    await this.menu.close();
  }

  private show(uid?: string, role?: string, name?: string, picture?: string): void {
    this.loginStatus.set(!!uid);
    this.role.set(role || 'user');
    this.userName.set(name || '');
    this.userPic.set(picture || defaultPicture);
  }

  private async grantedToManager(): Promise<readonly string[]> {
    const manager = (await this.store.get('manager')) ?? (await this.managers.getManagerData());
    return 'permissions' in manager ? manager.permissions : [];
  }

  protected async openShelf({ route, state }: CatalogNode): Promise<void> {
    await this.close();
    await this.navigation.navigateForward(route, { state });
  }

  protected async choose(entry: MenuEntry): Promise<void> {
    if (entry === share) await this.shareApp();
    else if (entry.asksToSignIn && !this.loginStatus()) await this.login();
    else if (entry.route) await this.goToPage(entry.route);
    else await this.close();
  }

  private async shareApp(): Promise<void> {
    const { appSharingImg, storeName } = this.config.environment;
    await this.close();
    await this.links.socialShare(
      `${storeName} link:`,
      '',
      appSharingImg || undefined,
      this.facts.all().storeLink,
      'all',
    );
  }

  protected async goToPage(route: string): Promise<void> {
    await this.close();
    await this.navigation.navigateForward(route, { state: { routeFromSidemenu: true } });
  }

  protected async login(): Promise<void> {
    await this.close();
    await this.shared.openLoginModal();
  }

  protected async logout(): Promise<void> {
    await this.close();
    this.bus.publish('auth:logout');
    this.bus.publish('makeUnreadAdminMsgsZero');
  }
}
