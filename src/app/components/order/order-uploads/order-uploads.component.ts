import { Component, input } from '@angular/core';
import type { Order } from '#domain/order/order';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { ThumbnailsComponent } from '../../ui/images/thumbnails.component.ts';
import { OrderSectionComponent } from '../order-section/order-section.component.ts';

/** The document that the customer uploaded at checkout, if any. */
@Component({
  selector: 'app-order-uploads',
  imports: [OrderSectionComponent, ThumbnailsComponent, TranslatePipe],
  template: `
    @let document = order().uploadedDoc;
    @if (document && document.uploads.length) {
      <app-order-section [heading]="'USER_ORDER_DETAILS.uploaded' | translate: { document: document.name }">
        <app-thumbnails [images]="document.uploads" />
      </app-order-section>
    }
  `,
  styleUrl: '../order-card.css',
})
export class OrderUploadsComponent {
  readonly order = input.required<Pick<Order, 'uploadedDoc'>>();
}
