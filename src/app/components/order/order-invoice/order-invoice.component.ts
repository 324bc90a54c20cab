import { Component, computed, inject, input } from '@angular/core';
import type { Order } from '#domain/order/order';
import { IonIcon, NavController } from '#app/platform/ionic';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { OrderSectionComponent } from '../order-section/order-section.component.ts';

/** Links to an order's invoice and credit note. Projected content is shown while there is no invoice. */
@Component({
  selector: 'app-order-invoice',
  imports: [IonIcon, OrderSectionComponent, TranslatePipe],
  template: `
    <app-order-section [heading]="'ORDER_DETAILS.invoice' | translate">
      @if (order().invoice?.status !== 'generated') {
        <ng-content />
      }
      @for (link of links(); track link.label) {
        <button type="button" class="bare-button" (click)="openOrderInvoice(link.url)">
          <ion-icon name="document-text-outline" aria-hidden="true" />
          <span>{{ link.label | translate }}</span>
          <ion-icon name="chevron-forward" aria-hidden="true" />
        </button>
      }
    </app-order-section>
  `,
  styles: `
    :host {
      display: block;
    }
    button {
      gap: var(--space-s);
      margin-block: calc(-1 * var(--space-xs));
      color: var(--brand-strong);
      font-weight: 600;
    }
    span {
      flex: 1;
      text-align: start;
    }
    ion-icon {
      font-size: 20px;
    }
  `,
})
export class OrderInvoiceComponent {
  readonly order = input.required<Pick<Order, 'orderId' | 'invoice' | 'creditNote'>>();

  private readonly navigation = inject(NavController);

  protected readonly links = computed(() =>
    (
      [
        { label: 'ORDER_DETAILS.view_invoice', file: this.order().invoice },
        { label: 'ORDER_DETAILS.view_credit_note', file: this.order().creditNote },
      ] as const
    ).flatMap(({ label, file }) => (file?.status === 'generated' ? [{ label, url: file.url }] : [])),
  );

  protected openOrderInvoice(pdfUrl: string): void {
    void this.navigation.navigateForward('view-pdf', { state: { pdfUrl, orderId: this.order().orderId } });
  }
}
