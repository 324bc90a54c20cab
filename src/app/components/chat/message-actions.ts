/*
 * Turns a press on a message's button into navigation, so the components that show the buttons
 * hold no paths or page arguments. Order notes call the handler of their button directly, while a
 * link message carries a task that one switch resolves to a target. Pages are pushed through one
 * typed helper, and the rating form opens as a modal instead. The handlers return nothing, so a
 * caller cannot wait for the screen to open.
 */
import { inject, Service } from '@angular/core';
import type { ChatSide, LinkMessage, LinkTask, OrderStatusMessage } from '#domain/chat/chat-message';
import { NavController } from '#app/platform/ionic';
import { ErrorLog } from '#app/platform/log/error-log';
import { ModalPages } from '#app/platform/navigation/modal-pages';
import type { AppPath, NavigationArguments } from '#app/platform/navigation/page-navigation';
import { CurrentUser } from '#app/services/user/current-user';

/** Opens the screens that the buttons of order notes and link messages lead to. */
@Service()
export class MessageActions {
  private readonly currentUser = inject(CurrentUser);
  private readonly errors = inject(ErrorLog);
  private readonly modalPages = inject(ModalPages);
  private readonly navigation = inject(NavController);

  onClickViewOrder(orderId: number, side: ChatSide): void {
    this.open(side === 'user' ? 'user-order-details' : 'order-details', { state: { orderId } });
  }

  onClickDoPayment(orderId: number): void {
    this.open('order-payment', { state: { orderId, userId: this.currentUser.uid } });
  }

  /**
   * Spreading false adds no key, so routeFromUserSide is absent, not false, when the viewer is on
   * the other side.
   */
  onClickTrackOrder({ orderId, agentId, deliveryLatLng }: OrderStatusMessage, side: ChatSide): void {
    this.open('location-map', {
      state: { orderId, agentId, deliveryLatLng, ...(side === 'user' && { routeFromUserSide: true }) },
    });
  }

  /**
   * The task decides which id the message has to carry: orderDocId for a review, orderId for an
   * order, productId for a product, and none for the cart or wishlist. There is no default case,
   * so a new LinkTask does nothing until it gets its own.
   */
  msgBtnClick(task: LinkTask, { orderDocId, orderId, productId }: LinkMessage): void {
    switch (task) {
      case 'orderReview':
        return void this.errors.guard('chat-bot-page:msgBtnClick', () =>
          this.modalPages.open('rate-order', { componentProps: { orderId: orderDocId! } }),
        );
      case 'orderView':
        return this.onClickViewOrder(orderId!, 'user');
      case 'productView':
        return this.open('product-details', { state: { productId: productId! } });
      case 'cartView':
        return this.open('user-cart');
      case 'wishlistView':
        return this.open('user-wishlist');
    }
  }

  /**
   * Path ties the options to the page: 'user-cart' compiles without any, while a page that needs
   * state does not.
   */
  private open<Path extends AppPath>(path: Path, ...options: NavigationArguments<Path>): void {
    void this.navigation.navigateForward(path, ...options);
  }
}
