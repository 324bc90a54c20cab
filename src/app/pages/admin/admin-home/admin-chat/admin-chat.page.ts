import { Component, computed, inject, signal } from '@angular/core';
import { ellipsisVertical } from 'ionicons/icons';
import { isThreadId } from '#domain/chat/chat-thread';
import type { WithId } from '#domain/cloud/values';
import { defaultUserName, type User } from '#domain/user/user';
import { activePageBus } from '#app/bus/screen-bus';
import { Conversation } from '#app/components/chat/conversation';
import { ConversationComponent } from '#app/components/chat/conversation.component';
import { PageHeaderComponent } from '#app/components/ui/page-header/page-header.component';
import { PhoneVerificationComponent } from '#app/components/ui/phone-verification/phone-verification.component';
import { TimeAgoComponent } from '#app/components/ui/time-ago/time-ago.component';
import { Connectivity } from '#app/platform/cloud/connectivity';
import { ExternalBrowser } from '#app/platform/device/external-browser';
import { IonButton, IonIcon, NavController } from '#app/platform/ionic';
import { LabelService } from '#app/platform/labels/label.service';
import { RichLabelComponent } from '#app/platform/labels/rich-label.component';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { navigationState } from '#app/platform/navigation/navigation-state';
import { ActionSheets } from '#app/services/dialogs/action-sheets';

const INBOX_ROUTE = 'tabs/tabs/admin-home';

/** The tabs of the user details page, in its order. */
const userDetailsTabs = [
  ['orders', 'cube-outline'],
  ['addresses', 'location-outline'],
  ['wallet', 'wallet-outline'],
  ['settings', 'settings-outline'],
] as const;

/** The id can come from a push notification, and it becomes part of a document path. */
function readUserId(): string {
  const userId = navigationState<'admin-chat'>()?.userId ?? '';
  return isThreadId(userId) ? userId : '';
}

/** The shop's side of one customer's chat. */
@Component({
  selector: 'app-admin-chat',
  imports: [
    ConversationComponent,
    IonButton,
    IonIcon,
    PageHeaderComponent,
    PhoneVerificationComponent,
    RichLabelComponent,
    TimeAgoComponent,
    TranslatePipe,
  ],
  template: `
    <app-page-header backBtn [backRoute]="inboxRoute">
      @if (userDetails(); as user) {
        <div heading>
          <bdi>{{ nameWithPhoneNo() }}</bdi>
          <small>
            <!-- In front, because a long text is cut off. -->
            <app-phone-verification [record]="user" [phoneNo]="user.phoneNo" />
            @if (user.lastAccessAt) {
              <app-rich-label label="ADMIN_CHAT.last_seen" [values]="{ time }" />
              <ng-template #time>
                <app-time-ago [date]="user.lastAccessAt" />
              </ng-template>
            }
          </small>
        </div>
      }
      <ion-button
        [attr.aria-label]="'ADMIN_CHAT.options' | translate"
        [disabled]="!userDetails()"
        (click)="presentActionSheet()"
      >
        <ion-icon slot="icon-only" [icon]="optionsIcon" aria-hidden="true" />
      </ion-button>
    </app-page-header>
    <app-conversation [conversation]="conversation" />
  `,
  styles: `
    [heading] {
      overflow: hidden;
      line-height: 1.2;
      text-overflow: ellipsis;
    }
    small {
      display: block;
      color: var(--color-text-secondary);
      font-size: var(--text-xs);
      font-weight: 400;
    }
    /* "Just now", in the middle of a sentence. */
    app-time-ago {
      display: inline-block;
    }
    app-time-ago::first-letter {
      text-transform: lowercase;
    }
  `,
})
export default class AdminChatPage {
  protected readonly inboxRoute = INBOX_ROUTE;
  protected readonly optionsIcon = ellipsisVertical;
  protected readonly conversation = new Conversation(readUserId(), 'admin');
  protected readonly userDetails = signal<WithId<User> | undefined>(undefined);
  protected readonly nameWithPhoneNo = computed(() => {
    const { name, phoneNo } = this.userDetails() ?? {};
    return name === defaultUserName && phoneNo ? `${name} (${phoneNo})` : name;
  });

  private readonly browser = inject(ExternalBrowser);
  private readonly bus = activePageBus('admin-chat-page');
  private readonly actionSheets = inject(ActionSheets);
  private readonly labels = inject(LabelService);
  private readonly navigation = inject(NavController);
  private readonly hasFailed = signal(false);

  constructor() {
    inject(Connectivity).retryFailed(
      () => this.hasFailed() && !this.userDetails(),
      () => this.readUser(),
    );
  }

  ionViewWillEnter(): void {
    const { userId } = this.conversation;
    if (!userId) return void this.navigation.navigateRoot(INBOX_ROUTE);
    this.bus.on('user:publishUserDetails', user => user?.id === userId && this.userDetails.set(user));
    this.bus.onFailure('user:getUserDetails', () => this.hasFailed.set(true));
    this.hasFailed.set(false);
    this.readUser();
  }

  private readUser(): void {
    this.bus.publish('user:getUserDetails', 'event', this.conversation.userId);
  }

  protected async presentActionSheet(): Promise<void> {
    const user = this.userDetails();
    if (!user) return;
    const { ADMIN_CHAT, SHARED } = this.labels.labels;
    const call = {
      text: ADMIN_CHAT.call,
      icon: 'call-outline',
      handler: () => this.browser.open(`tel:${user.phoneNo}`),
    };
    await this.actionSheets.present({
      header: ADMIN_CHAT.options,
      buttons: [
        ...(user.phoneNo ? [call] : []),
        ...userDetailsTabs.map(([label, icon], tab) => ({
          text: ADMIN_CHAT[label],
          icon,
          handler: () => this.openUserDetails(user, tab),
        })),
        { text: SHARED.cancel, icon: 'close', role: 'cancel' },
      ],
    });
  }

  private openUserDetails(user: WithId<User>, activeTabIndex: number): void {
    const udata = { ...user, defaultDeliveryAgentId: user.defaultDeliveryAgentId ?? '' };
    void this.navigation.navigateForward('admin-allusers-details', {
      state: { uid: user.id, udata, activeTabIndex },
    });
  }
}
