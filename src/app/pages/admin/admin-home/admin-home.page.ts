import { Component, inject, signal } from '@angular/core';
import { displayName } from '#domain/chat/chat-thread';
import { ADMIN_KIT, ResourceList } from '#app/components/admin/index';
import { TimeAgoComponent } from '#app/components/ui/time-ago/time-ago.component';
import { IonBadge, IonButton, IonIcon, NavController } from '#app/platform/ionic';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';

/** The staff inbox: every user's conversation, the most recent first. */
@Component({
  selector: 'app-admin-home',
  imports: [ADMIN_KIT, IonBadge, IonButton, IonIcon, TimeAgoComponent, TranslatePipe],
  templateUrl: './admin-home.page.html',
  styleUrl: './admin-home.page.css',
})
export default class AdminHomePage {
  protected readonly searchUser = signal('');
  protected readonly lastMsgs = new ResourceList({
    request: ['chat:getLastMsgs'],
    rows: 'chat:publishLastMsgs',
    stop: ['chat:removeLastMsgsSubscription'],
    paging: { request: ['chat:loadMoreMessagesForAdminHome'], end: 'chat:msgsForAdminHomeLimitReached' },
    search: this.searchUser,
  });
  protected readonly displayName = displayName;

  private readonly navigation = inject(NavController);

  ionViewDidLeave(): void {
    this.searchUser.set('');
  }

  /** The first letter of a name, or "#" for a phone number. */
  protected initial(name: string): string {
    return /^\p{L}/u.exec(name)?.[0] ?? '#';
  }

  protected onClickLastMsg(userId: string): void {
    void this.navigation.navigateForward('admin-chat', { state: { userId } });
  }

  protected goToBroadcastMsg(): void {
    void this.navigation.navigateForward('broadcast-msg');
  }
}
