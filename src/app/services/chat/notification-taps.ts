import { inject, Service } from '@angular/core';
import type { BannerLink } from '#domain/links/banner-link';
import { PushMessaging } from '#app/platform/device/push-messaging';
import { ErrorLog } from '#app/platform/log/error-log';
import { ModalPages } from '#app/platform/navigation/modal-pages';
import { BannerLinks } from '../widgets/banner-links.ts';

/** Asks for the permission to show push notifications, and opens the screen of a tapped one. */
@Service()
export class NotificationTaps {
  private readonly errors = inject(ErrorLog);
  private readonly links = inject(BannerLinks);
  private readonly modalPages = inject(ModalPages);
  private readonly push = inject(PushMessaging);
  private isListening = false;

  /** Call after the first screen has opened, because a tap that launched the app opens its screen on top. */
  checkForNotificationPermissions(): Promise<void> {
    return this.errors.guard('chat-service:checkForNotificationPermissions', async () => {
      await this.push.requestPermission();
      if (this.isListening) return;
      this.isListening = true;
      // Also after a refusal, because the user can allow notifications later in the phone's settings.
      await this.push.onTap(link => void this.open(link));
    });
  }

  private async open(link: BannerLink): Promise<void> {
    const isOrderMessage = link.type === 'adminOrderMsg' || link.type === 'userOrderMsg';
    // The order's chat is on top of the order, and closing it would also discard a text that is being written.
    if (isOrderMessage && this.modalPages.isOpen('order-chat', 'orderId', Number(link.ids?.[0]))) return;
    await this.modalPages.closeDismissible();
    await this.links.bannerLink({ link }, 'notification');
  }
}
