import { inject, Service } from '@angular/core';
import { ApiError } from '#domain/cloud/api-error';
import { dueOnline } from '#domain/order/due-online';
import type { Order } from '#domain/order/order';
import { orderRejections, type OrderRejection } from '#domain/order/order-rejection';
import { serviceBus } from '#app/bus/service-bus';
import type { Topics } from '#app/bus/topics';
import { Documents } from '#app/platform/cloud/documents';
import { NavController } from '#app/platform/ionic';
import { LabelService } from '#app/platform/labels/label.service';
import { ErrorLog } from '#app/platform/log/error-log';
import { ModalPages } from '#app/platform/navigation/modal-pages';
import { LocalStore } from '#app/platform/storage/local-store';
import { SharedService } from '../shared/shared.service.ts';
import { UserService } from '../user/user.service.ts';
import { OrderSubmitter } from './order-submitter.ts';
import type { CommentImages, OrderDetails, OrderAwaitingPayment } from './order.topics.ts';

/** Turns what somebody has settled at the checkout into an order. */
@Service()
export class OrderService {
  private readonly bus = serviceBus('order-service');
  private readonly documents = inject(Documents);
  private readonly errors = inject(ErrorLog);
  private readonly labels = inject(LabelService);
  private readonly modalPages = inject(ModalPages);
  private readonly navigation = inject(NavController);
  private readonly orders = inject(OrderSubmitter);
  private readonly shared = inject(SharedService);
  private readonly store = inject(LocalStore);
  private readonly users = inject(UserService);

  initializeSubscriptions(): void {
    this.bus.on('order:placeOrder', (...placed) => this.placeOrder(...placed));
    this.bus.on('order:autoConfirmPlaceOrder', (...placed) => this.autoConfirmPlaceOrder(...placed));
    // The app may have been closed before the answer came.
    this.bus.on('auth:roleOnAuthState', role => void (role === 'user' && this.tellOfLostOrder({})));
  }

  /** A request for a quotation. False when it could not be stored. */
  async normalPlaceOrder(details: OrderDetails): Promise<boolean> {
    const id = await this.errors.guard('order-service:normalPlaceOrder', async () =>
      this.orders.submit(await this.newOrder(details)),
    );
    if (id) void this.orders.clearProductsInCartIfAny();
    return id !== undefined;
  }

  /**
   * Stores an order that is about to be paid at a gateway, and answers what is due there. Undefined when it could not
   * be stored; the person has been told then.
   */
  async ac_prepareOrderForPayment(
    order: OrderAwaitingPayment,
    gateway: 'paypal' | 'cashfree',
  ): Promise<{ payableAmnt: number; order: OrderAwaitingPayment } | undefined> {
    // Cashfree's own flow covers the screen already, and goes on doing so.
    if (gateway === 'paypal') await this.shared.presentLoading(0);
    const kept = await this.errors.guard('order-service:prepareOrderForPayment', () =>
      this.keepBeforePayment(order),
    );
    if (gateway === 'paypal' || !kept) await this.shared.dismissLoading();
    if (kept) return { payableAmnt: dueOnline(kept), order: kept };
    await this.presentFailureAlert();
    return undefined;
  }

  private async placeOrder(
    ...[products, commentImages, address, details]: Topics['order:placeOrder']
  ): Promise<void> {
    const order = await this.newOrder({ ...details, products, address });
    let id: string;
    try {
      id = await this.orders.submit(order);
    } catch (error) {
      const why = refusalIn(error);
      if (why) return this.bus.publish('order:orderRefused', why);
      void this.tellOfLostOrder(commentImages);
      throw error;
    }
    await this.finish(id, commentImages);
  }

  /** Whoever was told that it failed would order the same once more. */
  private async tellOfLostOrder(commentImages: CommentImages): Promise<void> {
    const id = await this.errors.guard('order-service:findLostOrder', () => this.orders.findLostOrder());
    if (id) await this.finish(id, commentImages);
  }

  private async finish(id: string, commentImages: CommentImages): Promise<void> {
    await this.orders.keepCommentImages(id, commentImages);
    this.bus.publish('order:orderSuccessfullyPlaced');
    void this.orders.clearProductsInCartIfAny();
  }

  /** It is stored when it is paid, so for now only the next screen knows of it. */
  private async autoConfirmPlaceOrder(
    ...[
      products,
      listOfCommentImages,
      address,
      details,
      isCodAvailableForCoupon,
    ]: Topics['order:autoConfirmPlaceOrder']
  ): Promise<void> {
    const order = await this.newOrder({ ...details, products, address });
    const payment = { ...order.payment, status: 'pending' as const };
    const orderData: OrderAwaitingPayment = { ...order, payment, listOfCommentImages };
    await this.navigation.navigateForward('auto-confirm-payment', {
      state: { orderData, isCodAvailableForCoupon },
    });
  }

  private async newOrder(details: OrderDetails): Promise<Order> {
    const [userId = '', region] = await Promise.all([this.store.get('uid'), this.store.get('region')]);
    return {
      ...details,
      orderId: null,
      status: 'Pending',
      createdAt: new Date(),
      payment: { completed: false, mode: null, details: null },
      userId,
      userName: this.users.getUserName(),
      msgId: this.documents.newId(),
      discount: 0,
      region: region?.name ?? '',
      vendorId: region?.vendorId ?? '',
    };
  }

  private async keepBeforePayment({
    listOfCommentImages = {},
    ...order
  }: OrderAwaitingPayment): Promise<OrderAwaitingPayment> {
    const orderDocId = await this.orders.submit({ ...order, createdAt: new Date() });
    void this.orders.keepCommentImages(orderDocId, listOfCommentImages);
    void this.orders.clearProductsInCartIfAny();
    return { ...order, orderDocId };
  }

  private async presentFailureAlert(): Promise<void> {
    const { ORDER_SERVICE, SHARED } = this.labels.labels;
    const { role } = await this.shared.presentDialog({
      message: ORDER_SERVICE.payment_failed_msg,
      buttons: [{ text: SHARED.ok, role: 'history' }],
    });
    if (role !== 'history') return;
    await this.modalPages.closeAll();
    await this.navigation.navigateRoot('tabs/tabs/user-order-history');
  }
}

const refusalIn = (error: unknown): OrderRejection | undefined =>
  error instanceof ApiError ? orderRejections.find(why => why === error.message) : undefined;
