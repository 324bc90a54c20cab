import { Component, computed, inject, input, output } from '@angular/core';
import type { Order } from '#domain/order/order';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { EmptyStateComponent } from '../../ui/empty-state/empty-state.component';
import { ImagePreloaderDirective } from '../../ui/images/image-preloader.directive';
import { ListFilterPipe } from '../../ui/pipes/list-filter.pipe';
import { ConfigService } from '#app/platform/config/config.service';
import { DeliveryPromiseComponent } from '../delivery-promise/delivery-promise.component.ts';
import { productsQuantityPerOrder } from './products-to-deliver.ts';

/** The picking list: every product of the given orders, with its quantity per order. */
@Component({
  selector: 'app-products-to-deliver',
  imports: [
    DeliveryPromiseComponent,
    EmptyStateComponent,
    ImagePreloaderDirective,
    ListFilterPipe,
    TranslatePipe,
  ],
  template: `
    @if (products().length) {
      <h2>{{ labels().heading | translate }}</h2>
      <ul>
        @for (product of products() | listFilter: search().trim(); track $index) {
          <li class="card">
            <img [targetSource]="product.img?.mob || product.img?.url || ''" alt="" width="56" height="56" />
            <div>
              <h3>
                <bdi>{{ product.name }}</bdi>
              </h3>
              @if (product.color) {
                <p>
                  <bdi>{{ product.color }}</bdi>
                </p>
              }
              {{ labels().quantity | translate }}:
              <b>{{ product.totalQuantity }}</b>
            </div>
            <div class="orders">
              @for (entry of product.quantityPerOrder; track $index) {
                <button type="button" class="bare-button" (click)="orderSelected.emit(entry.orderId)">
                  <bdi dir="ltr">
                    {{ entry.orderNumber }} - {{ entry.quantity }}
                    @if (entry.weight) {
                      ({{ entry.weight }})
                    }
                  </bdi>
                </button>
                <app-delivery-promise [order]="ordersById().get(entry.orderId)!" />
                @if (!$last) {
                  <span aria-hidden="true">+</span>
                }
              }
            </div>
          </li>
        }
      </ul>
    } @else {
      <app-empty-state icon="basket-outline" [title]="labels().empty | translate" />
    }
  `,
  styles: `
    h2,
    h3 {
      margin: 0;
      font-size: var(--text-m);
      font-weight: 700;
      overflow-wrap: anywhere;
    }
    p {
      margin: 0;
    }
    ul {
      display: grid;
      grid-template-columns: repeat(auto-fill, minmax(min(20rem, 100%), 1fr));
      align-items: start;
      gap: var(--space-m);
      margin-block: var(--space-m) 0;
      padding: 0;
    }
    li {
      display: grid;
      grid-template: auto 1fr / 56px minmax(0, 1fr);
      align-items: center;
      gap: var(--space-xs) var(--space-m);
      padding: 14px 14px 6px;
      font-size: var(--text-s);
    }
    img {
      border-radius: var(--radius-m);
      background: var(--color-background);
      object-fit: contain;
    }
    .orders {
      display: flex;
      flex-wrap: wrap;
      grid-column: 1 / -1;
      align-items: center;
      align-self: start;
      column-gap: 6px;
    }
    button bdi {
      padding: 6px 10px;
      border-radius: var(--radius-full);
      background: var(--brand-soft);
      color: var(--brand-strong);
      font-weight: 600;
    }
  `,
})
export class ProductsToDeliverComponent {
  readonly orders = input.required<readonly Order[]>();
  readonly labelSection = input<'ADMIN_ORDERS' | 'DELIVERY_ORDERS' | 'VENDOR_PRODUCTS_DELIVER'>(
    'ADMIN_ORDERS',
  );
  readonly search = input('');
  readonly orderSelected = output<Order['orderId']>();

  private readonly orderIdPrefix = inject(ConfigService).environment.orderIdPrefix;
  protected readonly labels = computed(() => {
    const section = this.labelSection();
    return {
      heading: `${section}.list_of_products_you_need_to_deliver`,
      quantity: `${section}.total_qty`,
      empty: `${section}.no_products_need_to_deliver`,
    } as const;
  });
  protected readonly ordersById = computed(() => new Map(this.orders().map(order => [order.orderId, order])));
  /** The search also finds an order's number as it is shown, with its prefix. */
  protected readonly products = computed(() =>
    productsQuantityPerOrder(
      this.orders(),
      this.labelSection() === 'VENDOR_PRODUCTS_DELIVER' ? 'vendor' : 'shop',
    ).map(product => ({
      ...product,
      quantityPerOrder: product.quantityPerOrder.map(entry => ({
        ...entry,
        orderNumber: `${this.orderIdPrefix}${entry.orderId ?? ''}`,
      })),
    })),
  );
}
