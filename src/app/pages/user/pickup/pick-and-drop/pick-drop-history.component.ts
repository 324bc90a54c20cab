import { Component, inject } from '@angular/core';
import { PickDropCardComponent } from '#app/components/pick-drop/pick-drop-card.component';
import { EmptyStateComponent } from '#app/components/ui/empty-state/empty-state.component';
import { GrowingList } from '#app/components/ui/load-more/growing-list';
import { LoadMoreComponent } from '#app/components/ui/load-more/load-more.component';
import { LoadingStateComponent } from '#app/components/ui/loading-state/loading-state.component';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { PickDropService } from '#app/services/pick-drop/pick-drop.service';

/** The customer's jobs, live for as long as they are shown. */
@Component({
  selector: 'app-pick-drop-history',
  imports: [
    EmptyStateComponent,
    LoadingStateComponent,
    LoadMoreComponent,
    PickDropCardComponent,
    TranslatePipe,
  ],
  template: `
    @if (jobs.rows(); as rows) {
      @for (job of rows; track job.id) {
        <app-pick-drop-card forCustomer [job]="job" />
      } @empty {
        <app-empty-state icon="bicycle-outline" [title]="'PICKUP_ORDERS.no_pending_orders' | translate" />
      }
      <app-load-more [rows]="rows" [end]="jobs.end()" (loadMore)="jobs.loadMore()" />
    } @else {
      <app-loading-state [failed]="jobs.end() === 'failure'" (retry)="jobs.reload()" />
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

  protected readonly jobs = new GrowingList({ load: limit => this.pickDrop.getOrders(limit) });
}
