import { Component, computed, effect, inject, signal, untracked } from '@angular/core';
import { screenBus } from '#app/bus/screen-bus';
import { ADMIN_KIT } from '#app/components/admin/index';
import { AvatarComponent } from '#app/components/ui/avatar/avatar.component';
import { LocalNumberPipe } from '#app/components/ui/pipes/local-number.pipe';
import { StatusChipComponent } from '#app/components/ui/status-chip/status-chip.component';
import { TimeAgoComponent } from '#app/components/ui/time-ago/time-ago.component';
import { PhoneVerificationComponent } from '#app/components/ui/phone-verification/phone-verification.component';
import { NavController } from '#app/platform/ionic';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { ModalPages } from '#app/platform/navigation/modal-pages';
import { LocalStore } from '#app/platform/storage/local-store';
import type { UserEntry } from '#app/services/user/user-lists.topics';
import { UserActions } from './user-actions.ts';
import { UserList } from './user-list.ts';

const roleTabs = [
  { role: 'user', label: 'ADMIN_ALLUSERS.users' },
  { role: 'deliveryAgent', label: 'ADMIN_ALLUSERS.delivery' },
  { role: 'admin', label: 'ADMIN_ALLUSERS.admins' },
] as const;

/** The shop's customers, delivery agents and administrators, the most recently active first. */
@Component({
  selector: 'app-admin-allusers',
  imports: [
    ADMIN_KIT,
    AvatarComponent,
    LocalNumberPipe,
    PhoneVerificationComponent,
    StatusChipComponent,
    TimeAgoComponent,
    TranslatePipe,
  ],
  templateUrl: './admin-allusers.page.html',
  styles: `
    .total {
      min-block-size: 1lh;
      margin: 0 var(--space-xs) var(--space-m);
    }
    .total,
    app-time-ago {
      color: var(--color-text-secondary);
      font-size: var(--text-s);
    }
    app-time-ago {
      flex: none;
      max-inline-size: 6.5rem;
      text-align: end;
    }
  `,
})
export default class AdminAllusersPage {
  protected readonly searchUser = signal('');
  protected readonly activeTab = signal(0);
  protected readonly totalUsers = signal<number | undefined>(undefined);
  protected readonly tabs = roleTabs.map(({ role, label }, index) => ({
    label,
    list: new UserList(role, () => (this.activeTab() === index ? this.searchUser() : '')),
  }));
  protected readonly list = computed(() => this.tabs[this.activeTab()]!.list);
  protected readonly rows = computed(() =>
    this.list()
      .visible()
      .map(user => ({ ...user, actions: this.userActions.listFor(user, this.isAdmin()) })),
  );

  private readonly bus = screenBus('admin-allusers-page');
  private readonly modals = inject(ModalPages);
  private readonly navigation = inject(NavController);
  private readonly store = inject(LocalStore);
  private readonly userActions = inject(UserActions);
  private readonly isAdmin = signal(false);
  private isLeft = false;

  constructor() {
    this.bus.on('user:publishTotalUsers', count => this.totalUsers.set(count));
    this.bus.publish('user:getTotalUsers');
    effect(() => {
      const list = this.list();
      untracked(() => list.load());
    });
  }

  async ionViewWillEnter(): Promise<void> {
    if (this.isLeft) this.list().resume();
    this.isLeft = false;
    this.isAdmin.set((await this.store.get('userRole')) === 'admin');
  }

  ionViewWillLeave(): void {
    this.isLeft = true;
    this.list().stop();
  }

  /** Only customers have a details page. For the others, the row shows the profile image. */
  protected onClickUser({ id, data }: UserEntry): void {
    if (data.role === 'user')
      void this.navigation.navigateForward('admin-allusers-details', { state: { uid: id, udata: data } });
    else if (data.dP) void this.modals.showImages([{ url: data.dP }]);
  }
}
