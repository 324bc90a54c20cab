import { Component, inject } from '@angular/core';
import { rxResource } from '@angular/core/rxjs-interop';
import { PickDropCardComponent } from '#app/components/pick-drop/pick-drop-card.component';
import { EmptyStateComponent } from '#app/components/ui/empty-state/empty-state.component';
import { LoadingStateComponent } from '#app/components/ui/loading-state/loading-state.component';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { PickDropService } from '#app/services/pick-drop/pick-drop.service';

/** The customer's jobs, live for as long as they are shown. */
@Component({
  selector: 'app-pick-drop-history',
  imports: [EmptyStateComponent, LoadingStateComponent, PickDropCardComponent, TranslatePipe],
  template: `
    @if (orders.hasValue()) {
      @for (job of orders.value(); track job.id) {
        <app-pick-drop-card forCustomer [job]="job" />
      } @empty {
        <app-empty-state icon="bicycle-outline" [title]="'PICKUP_ORDERS.no_pending_orders' | translate" />
      }
    } @else {
      <app-loading-state [failed]="!!orders.error()" (retry)="orders.reload()" />
    }
  `,
  styles: `
    :host {
      display: contents;
    }
  `,
})
export class PickDropHistoryComponent {
  private readonly pickDrop = inject(PickDropService);

  protected readonly orders = rxResource({ stream: () => this.pickDrop.getOrders() });
}
