import { Component, inject, signal } from '@angular/core';
import { Conversation } from '#app/components/chat/conversation';
import { ConversationComponent } from '#app/components/chat/conversation.component';
import { PageHeaderComponent } from '#app/components/ui/page-header/page-header.component';
import { IonButton, IonIcon } from '#app/platform/ionic';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { LocalStore } from '#app/platform/storage/local-store';
import { CurrentUser } from '#app/services/user/current-user';

/** The signed-in user's chat with the shop. */
@Component({
  selector: 'app-chat-bot',
  imports: [ConversationComponent, IonButton, IonIcon, PageHeaderComponent, TranslatePipe],
  template: `
    <app-page-header backBtn [headerTxt]="'CHAT_BOT.header_text' | translate">
      @if (storePhone(); as phone) {
        <ion-button [href]="'tel:' + phone" [attr.aria-label]="'ADMIN_CHAT.call' | translate">
          <ion-icon slot="icon-only" name="call-outline" aria-hidden="true" />
        </ion-button>
      }
    </app-page-header>
    <app-conversation [conversation]="conversation" />
  `,
})
export default class ChatBotPage {
  protected readonly conversation = new Conversation(inject(CurrentUser).uid, 'user');
  protected readonly storePhone = signal<string | undefined>(undefined);

  private readonly store = inject(LocalStore);

  async ionViewWillEnter(): Promise<void> {
    this.storePhone.set((await this.store.get('storeInfo'))?.storePhone);
  }
}
