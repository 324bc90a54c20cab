import { Component, computed, inject, signal } from '@angular/core';
import { form, maxLength, required, submit } from '@angular/forms/signals';
import {
  broadcastLimitHours,
  hoursUntilNextBroadcast,
  MAX_BROADCAST_TITLE_LENGTH,
} from '#domain/chat/broadcast';
import { MAX_IMAGES_PER_MESSAGE, MAX_MESSAGE_LENGTH } from '#domain/chat/chat-message';
import { activePageBus } from '#app/bus/screen-bus';
import { ADMIN_KIT, AdminActions } from '#app/components/admin/index';
import { ImageAttachmentsComponent } from '#app/components/ui/images/image-attachments.component';
import { newId } from '#app/platform/cloud/new-id';
import { ServerClock } from '#app/platform/cloud/server-clock';
import { ConfigService } from '#app/platform/config/config.service';
import { IonButton, IonIcon, IonSpinner, NavController } from '#app/platform/ionic';
import type { LabelKey } from '#app/platform/labels/label-keys';
import { LabelService } from '#app/platform/labels/label.service';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import type { DialogOptions } from '#app/services/dialogs/dialog-options';
import { Dialogs } from '#app/services/dialogs/dialogs';
import { ImagePicker } from '#app/services/shared/image-picker';

/** Composes one message to all users. */
@Component({
  selector: 'app-broadcast-msg',
  imports: [ADMIN_KIT, ImageAttachmentsComponent, IonButton, IonIcon, IonSpinner, TranslatePipe],
  templateUrl: './broadcast-msg.page.html',
  styleUrl: './broadcast-msg.page.css',
})
export default class BroadcastMsgPage {
  protected readonly inboxRoute = 'tabs/tabs/admin-home';
  protected readonly maxImages = MAX_IMAGES_PER_MESSAGE;
  protected readonly hoursLimit = broadcastLimitHours(inject(ConfigService).environment.broadcastLimit);
  /** Why the message was not sent. */
  protected readonly failure = signal<LabelKey | undefined>(undefined);
  /** The attached images, as data URLs. */
  protected readonly imageResponse = signal<readonly string[]>([]);
  private readonly msg = signal({ title: '', message: '' });
  protected readonly form = form(this.msg, fields => {
    required(fields.title, { message: 'BROADCAST_MSG.please_enter_title' });
    maxLength(fields.title, MAX_BROADCAST_TITLE_LENGTH);
    required(fields.message, {
      message: 'BROADCAST_MSG.please_enter_message',
      when: () => !this.imageResponse().length,
    });
    maxLength(fields.message, MAX_MESSAGE_LENGTH);
  });

  private readonly actions = inject(AdminActions);
  private readonly bus = activePageBus('broadcast-msg-page');
  private readonly clock = inject(ServerClock);
  private readonly dialogs = inject(Dialogs);
  private readonly imagePicker = inject(ImagePicker);
  private readonly navigation = inject(NavController);
  private readonly labels = inject(LabelService);
  /** The id stays the same until the form is edited, so that a retry cannot send the same message twice. */
  private readonly draft = computed(() => ({ id: newId(), images: this.imageResponse(), ...this.msg() }));

  ionViewWillEnter(): void {
    this.bus.on('media:PermissionToBroadcastSuccess', ({ createdAt }) => this.checkLimit(createdAt));
    // The server checks the limit again, so a failed check does not block sending.
    this.bus.onFailure('media:PermissionToBroadcast', () => this.actions.report(false));
    this.bus.publish('media:PermissionToBroadcast');
  }

  protected imageActionSheet(): Promise<void> {
    return this.imagePicker.imageActionSheet(picked =>
      this.imageResponse.update(images => [...images, ...picked].slice(0, this.maxImages)),
    );
  }

  protected removeImage(index: number): void {
    this.imageResponse.update(images => images.toSpliced(index, 1));
  }

  protected async sendMessage(): Promise<void> {
    if (this.form().submitting()) return;
    await submit(this.form, {
      action: () => this.broadcast(),
      onInvalid: () => this.form().errorSummary()[0]?.fieldTree().focusBoundControl(),
    });
  }

  private async broadcast(): Promise<undefined> {
    this.failure.set(undefined);
    const { id, images, title, message } = this.draft();
    const isSent = await this.actions.send('media:broadcastMessage', images, {
      id,
      title,
      message: message || null,
    });
    if (!isSent) this.failure.set(this.actions.explainFailure('BROADCAST_MSG.message_send_problem'));
    else void this.leaveWith({ tone: 'success', message: this.labels.get('BROADCAST_MSG.message_send') });
  }

  private async checkLimit(lastSentAt: Date): Promise<void> {
    const hours = hoursUntilNextBroadcast(lastSentAt, this.hoursLimit, this.clock.now());
    if (!hours) return;
    await this.leaveWith({
      tone: 'warning',
      header: this.labels.get('BROADCAST_MSG.limit_reached'),
      message: this.labels.get('BROADCAST_MSG.wait_hours', { hours: hours.toFixed(1) }),
    });
  }

  /** Shows a dialog and then returns to the inbox. */
  private async leaveWith(dialog: DialogOptions): Promise<void> {
    await this.dialogs.presentDialog({
      ...dialog,
      backdropDismiss: false,
      buttons: [this.labels.get('SHARED.ok')],
    });
    await this.navigation.navigateBack(this.inboxRoute);
  }
}
