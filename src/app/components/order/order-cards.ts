import { OrderAddressComponent } from './order-address/order-address.component.ts';
import { OrderCancellationComponent } from './order-cancellation/order-cancellation.component.ts';
import { OrderInvoiceComponent } from './order-invoice/order-invoice.component.ts';
import { OrderItemsComponent } from './order-items/order-items.component.ts';
import { OrderObstaclesComponent } from './order-obstacles/order-obstacles.component.ts';
import { OrderPaymentInfoComponent } from './order-payment-info/order-payment-info.component.ts';
import { OrderPricesComponent } from './order-prices/order-prices.component.ts';
import { OrderReviewComponent } from './order-review/order-review.component.ts';
import { OrderSectionComponent } from './order-section/order-section.component.ts';
import { OrderTimelineComponent } from './order-timeline/order-timeline.component.ts';
import { OrderUploadsComponent } from './order-uploads/order-uploads.component.ts';
import { ReturnedItemsComponent } from './unavailable-items/returned-items.component.ts';
import { UnavailableItemsComponent } from './unavailable-items/unavailable-items.component.ts';

export {
  OrderAddressComponent,
  OrderCancellationComponent,
  OrderInvoiceComponent,
  OrderItemsComponent,
  OrderObstaclesComponent,
  OrderPaymentInfoComponent,
  OrderPricesComponent,
  OrderReviewComponent,
  OrderSectionComponent,
  OrderTimelineComponent,
  OrderUploadsComponent,
  ReturnedItemsComponent,
  UnavailableItemsComponent,
};

/** The cards of the order pages of customers, staff and delivery agents. Put it in a page's `imports`. */
export const ORDER_CARDS = [
  OrderAddressComponent,
  OrderCancellationComponent,
  OrderInvoiceComponent,
  OrderItemsComponent,
  OrderObstaclesComponent,
  OrderPaymentInfoComponent,
  OrderPricesComponent,
  OrderReviewComponent,
  OrderSectionComponent,
  OrderTimelineComponent,
  OrderUploadsComponent,
  ReturnedItemsComponent,
  UnavailableItemsComponent,
] as const;
