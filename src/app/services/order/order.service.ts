import { inject, Service } from '@angular/core';
import type { Order } from '#domain/order/order';
import { serviceBus } from '#app/bus/service-bus';
import type { Topics } from '#app/bus/topics';
import { Documents } from '#app/platform/cloud/documents';
import { NavController } from '#app/platform/ionic';
import { ErrorLog } from '#app/platform/log/error-log';
import { LocalStore } from '#app/platform/storage/local-store';
import { UserService } from '../user/user.service.ts';
import { findRejection } from './find-rejection.ts';
import { OrderPayments } from './order-payments.ts';
import { OrderSubmitter } from './order-submitter.ts';
import type { CommentImages, OrderDetails, OrderAwaitingPayment } from './order.topics.ts';

/** Builds and places orders from the checkout details. */
@Service()
export class OrderService {
  private readonly bus = serviceBus('order-service');
  private readonly documents = inject(Documents);
  private readonly errors = inject(ErrorLog);
  private readonly navigation = inject(NavController);
  private readonly orders = inject(OrderSubmitter);
  private readonly payments = inject(OrderPayments);
  private readonly store = inject(LocalStore);
  private readonly users = inject(UserService);

  initializeSubscriptions(): void {
    this.payments.initializeSubscriptions();
    this.bus.on('order:placeOrder', (...args) => this.placeOrder(...args));
    this.bus.on('order:autoConfirmPlaceOrder', (...args) => this.autoConfirmPlaceOrder(...args));
    // The app may have been closed before an order's response arrived.
    this.bus.on('auth:roleOnAuthState', role => void (role === 'user' && this.recoverUnconfirmedOrder({})));
  }

  /** Places a quotation request. Returns false if it could not be stored. */
  async normalPlaceOrder(details: OrderDetails): Promise<boolean> {
    const id = await this.errors.guard('order-service:normalPlaceOrder', async () =>
      this.orders.submit(await this.buildOrder(details)),
    );
    if (id) void this.orders.finish({ ...details, id }, {});
    return id !== undefined;
  }

  private async placeOrder(
    ...[products, commentImages, address, details]: Topics['order:placeOrder']
  ): Promise<void> {
    const order = await this.buildOrder({ ...details, products, address });
    const id = await this.orders.submit(order).catch((error: unknown) => {
      if (!findRejection(error)) void this.recoverUnconfirmedOrder(commentImages);
      throw error;
    });
    await this.orders.finish({ ...order, id }, commentImages);
    this.bus.publish('order:orderSuccessfullyPlaced');
  }

  /** Reports an order that was stored despite an error. */
  private async recoverUnconfirmedOrder(commentImages: CommentImages): Promise<void> {
    if (await this.orders.recoverUnconfirmed(commentImages))
      this.bus.publish('order:orderSuccessfullyPlaced');
  }

  /** A prepaid order is stored at payment time, so it is only passed to the payment page here. */
  private async autoConfirmPlaceOrder(
    ...[
      products,
      listOfCommentImages,
      address,
      details,
      isCodAvailableForCoupon,
    ]: Topics['order:autoConfirmPlaceOrder']
  ): Promise<void> {
    const order = await this.buildOrder({ ...details, products, address });
    const payment = { ...order.payment, status: 'pending' as const };
    const orderData: OrderAwaitingPayment = { ...order, payment, listOfCommentImages };
    await this.navigation.navigateForward('auto-confirm-payment', {
      state: { orderData, isCodAvailableForCoupon },
    });
  }

  private async buildOrder(details: OrderDetails): Promise<Order> {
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
      ...(region && { regionId: region.id }),
      vendorId: region?.vendorId ?? '',
    };
  }
}
