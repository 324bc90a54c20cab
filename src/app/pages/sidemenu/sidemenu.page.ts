import { Component, computed, inject, signal } from '@angular/core';
import { toSafeExternalUrl } from '#domain/links/external-url';
import type { ManagerPermission } from '#domain/user/manager-permissions';
import type { Role } from '#domain/user/role';
import { defaultProfileImage } from '#domain/user/user';
import { screenBus } from '#app/bus/screen-bus';
import { ShopLogoComponent } from '#app/components/ui/shop-logo/shop-logo.component';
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
  IonSpinner,
  MenuController,
  NavController,
} from '#app/platform/ionic';
import type { LabelKey } from '#app/platform/labels/label-keys';
import { LabelService } from '#app/platform/labels/label.service';
import { RichLabelComponent } from '#app/platform/labels/rich-label.component';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import type { StatelessPath } from '#app/platform/navigation/page-navigation';
import { LocalStore } from '#app/platform/storage/local-store';
import { serverValue, whenKnown } from '#app/platform/signals/server-value';
import { SignInGate } from '#app/services/auth/sign-in-gate';
import { ManagerAccess } from '#app/services/shared/manager-access';
import { SharedLinks } from '#app/services/shared/shared-links';
import { CatalogTreeComponent, type CatalogNode } from './catalog-tree.component.ts';
import { menuEntries, type MenuEntry, type MenuContext } from './menu-entries.ts';
import { MenuFeaturesCache } from './menu-features.ts';
import { socialLinks } from './social-links.ts';

/** The role shown in parentheses below the user's name. Customers have none. */
const roleLabels: Readonly<Record<Role, LabelKey | ''>> = {
  user: '',
  admin: 'SIDEMENU.admin',
  manager: 'SIDEMENU.manager',
  deliveryAgent: 'SIDEMENU.delivery_agent',
  vendor: 'SIDEMENU.vendor',
};

/** The features are read this long after the start, so that they are known when the menu first opens. */
const LOAD_DELAY_MS = 1000;

/** The content is rendered when the menu first opens, or after this long: the first screen needs the CPU more. */
const RENDER_DELAY_MS = 3000;

/**
 * The side menu, available on every page. Reads the user from the local store each time it opens, or while it is docked
 * beside the pages, whenever an entry is chosen.
 */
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
    IonSpinner,
    RichLabelComponent,
    ShopLogoComponent,
    TranslatePipe,
  ],
  templateUrl: './sidemenu.page.html',
  styleUrl: './sidemenu.page.css',
  host: { '(document:keydown.escape)': 'cancelOpening()' },
})
export default class SidemenuPage {
  protected readonly hasContent = signal(false);
  protected readonly role = signal<Role>('user');
  protected readonly loginStatus = signal(false);
  protected readonly userName = signal('');
  protected readonly userPic = signal(defaultProfileImage);
  protected readonly appVersionNumber = signal('');
  protected readonly roleLabel = computed(() => roleLabels[this.role()]);
  /** Empty unless the user is a manager. */
  protected readonly managerPermissions = serverValue<readonly ManagerPermission[]>();
  protected readonly context = computed((): MenuContext | undefined => {
    const [features, permissions] = [this.features.all(), this.managerPermissions()];
    return features && permissions
      ? { ...features, role: this.role(), isSignedIn: this.loginStatus(), permissions }
      : undefined;
  });
  /** Undefined until all entries are known. One that appears later would move the others under the finger. */
  protected readonly entries = whenKnown(this.context, menuEntries);
  protected readonly socialLinks = computed(() =>
    socialLinks(this.features.all()?.storeInfo ?? {}, this.config.environment),
  );
  protected readonly externalUrl = toSafeExternalUrl;

  private readonly app = inject(NativeApp);
  private readonly bus = screenBus('sidemenu-page');
  private readonly config = inject(ConfigService);
  private readonly features = inject(MenuFeaturesCache);
  private readonly labels = inject(LabelService);
  private readonly links = inject(SharedLinks);
  private readonly managers = inject(ManagerAccess);
  private readonly menu = inject(MenuController);
  private readonly navigation = inject(NavController);
  private readonly signInGate = inject(SignInGate);
  private readonly store = inject(LocalStore);
  private openAnimation?: Promise<void>;
  private endOpenAnimation = () => {};
  private isOpening = false;
  private isDocked = false;
  private signOuts = 0;
  private readonly firstLoad = setTimeout(() => void this.features.refresh(), LOAD_DELAY_MS);

  constructor() {
    setTimeout(() => this.hasContent.set(true), RENDER_DELAY_MS);
    // The menu can be open when the server says that the user has another role than at the last visit.
    this.bus.on('auth:roleOnAuthState', role => (this.isDocked || role !== this.role()) && this.loadUser());
    this.bus.on('user:permissionsUpdated', () => this.isDocked && this.loadUser());
    this.bus.on('auth:signedOut', () => {
      this.signOuts++;
      this.setUser();
      return this.menu.close(); // the server may have ended the session while the menu was open
    });
  }

  /** Runs only when the menu is opened as a route of its own, where there is nothing else to show. */
  ionViewDidEnter(): void {
    void this.menu.open();
  }

  setDocked(isDocked: boolean): void {
    this.isDocked = isDocked;
    if (isDocked) void this.refresh();
  }

  protected menuOpen(): Promise<void> {
    this.isOpening = true;
    this.openAnimation = new Promise(resolve => (this.endOpenAnimation = resolve));
    return this.refresh();
  }

  protected animationEnded(isOpen = true): void {
    this.isOpening = false;
    this.endOpenAnimation();
    this.features.setInUse(isOpen);
  }

  /** Ionic ignores Escape during the opening animation, so the menu is closed after it. */
  protected async cancelOpening(): Promise<void> {
    if (!this.isOpening) return;
    await this.openAnimation;
    const menu = await this.menu.get();
    await menu?.close(true, 'backdrop');
  }

  /** Escape and a click beside the menu return the focus to the button that opened it. */
  protected handleClose(role?: string): void {
    this.animationEnded(false);
    if (role !== 'backdrop') return;
    const button = Array.from(document.querySelectorAll('ion-menu-button')).find(each =>
      each.checkVisibility(),
    );
    button?.shadowRoot?.querySelector('button')?.focus();
  }

  private async refresh(): Promise<void> {
    this.hasContent.set(true);
    clearTimeout(this.firstLoad);
    void this.features.refresh();
    await this.loadUser();
    this.appVersionNumber.set(await this.app.version());
  }

  private async loadUser(): Promise<void> {
    const { signOuts } = this;
    const user = await Promise.all([
      this.store.get('uid'),
      this.store.get('userRole'),
      this.store.get('userName'),
      this.store.get('userPic'),
    ]);
    if (signOuts !== this.signOuts) return; // the store is cleared only after the sign-out
    const permissions = user[1] === 'manager' ? await this.loadManagerPermissions() : [];
    if (signOuts !== this.signOuts) return;
    this.setUser(...user);
    this.managerPermissions.set(permissions);
  }

  /**
   * Waits for the opening animation first, because Ionic ignores close() while it runs. A docked menu stays, and is
   * refreshed instead.
   */
  private async close(): Promise<void> {
    if (this.isDocked) return void this.refresh();
    await this.openAnimation;
    await this.menu.close();
  }

  private setUser(uid?: string, role?: Role, name?: string, imageUrl?: string): void {
    this.loginStatus.set(!!uid);
    this.role.set(role || 'user');
    this.userName.set(name || '');
    this.userPic.set(imageUrl || defaultProfileImage);
  }

  private async loadManagerPermissions(): Promise<readonly ManagerPermission[]> {
    const manager = (await this.store.get('manager')) ?? (await this.managers.getManagerData());
    return 'permissions' in manager ? manager.permissions : [];
  }

  protected async openCatalogNode({ route, state }: CatalogNode): Promise<void> {
    await this.close();
    // Each page has its own type of state, so the compiler checks one at a time.
    await (route === 'shop'
      ? this.navigation.navigateForward(route, { state })
      : this.navigation.navigateForward(route, { state }));
  }

  protected async choose(entry: MenuEntry): Promise<void> {
    if (entry.opensShareSheet) await this.shareApp();
    else if (entry.promptsSignIn && !this.loginStatus()) await this.login();
    else if (entry.route) await this.goToPage(entry.route);
    else await this.close();
  }

  private async shareApp(): Promise<void> {
    const { appSharingImg, storeName } = this.config.environment;
    await this.close();
    await this.links.socialShare(
      this.labels.get('SIDEMENU.share_link', { store: storeName }),
      '',
      appSharingImg || undefined,
      this.features.all()?.storeLink,
      'all',
    );
  }

  protected async goToPage(route: StatelessPath): Promise<void> {
    await this.close();
    await this.navigation.navigateForward(route, { state: { routeFromSidemenu: true } });
  }

  protected async login(): Promise<void> {
    await this.close();
    await this.signInGate.openLoginModal();
  }

  protected async logout(): Promise<void> {
    await this.close();
    this.bus.publish('auth:logout');
    this.bus.publish('makeUnreadAdminMsgsZero');
  }
}
