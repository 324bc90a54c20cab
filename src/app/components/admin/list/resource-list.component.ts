import { afterRenderEffect, Component, input, untracked } from '@angular/core';
import { IonSkeletonText, IonSpinner } from '#app/platform/ionic';
import { IonReorderGroup, type ReorderEndCustomEvent } from '#app/platform/ionic-staff';
import type { LabelOrText } from '#app/platform/labels/label-keys';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { EmptyStateComponent } from '../../ui/empty-state/empty-state.component.ts';
import { LoadMoreComponent } from '../../ui/load-more/load-more.component.ts';
import { LoadingStateComponent } from '../../ui/loading-state/loading-state.component.ts';
import type { ListState } from './list-state.ts';

const MIN_ROW_HEIGHT_PX = 60;

/** Renders the projected rows, or the list's loading, failed, empty or no-results state. */
@Component({
  selector: 'app-resource-list',
  imports: [
    EmptyStateComponent,
    IonReorderGroup,
    IonSkeletonText,
    IonSpinner,
    LoadMoreComponent,
    TranslatePipe,
    LoadingStateComponent,
  ],
  template: `
    @let state = list();
    @if (state.all(); as all) {
      @if (state.visible().length) {
        <ion-reorder-group
          class="card"
          role="list"
          [disabled]="!state.canReorder?.()"
          (ionReorderEnd)="drop($event)"
        >
          <ng-content />
        </ion-reorder-group>
      } @else if (all.length && state.end() === 'more') {
        <!-- A search goes on in the rows that are not loaded yet. -->
        <ion-spinner name="dots" [attr.aria-label]="'SHARED.please_wait' | translate" />
      } @else if (all.length && state.end() === 'nothing') {
        <app-empty-state icon="search" [title]="'SHARED.no_data_to_show' | translate" />
      } @else if (!all.length) {
        <app-empty-state [icon]="emptyIcon()" [title]="emptyText() | translate" />
      }
      @if (all.length) {
        <app-load-more [rows]="all" [end]="state.end()" (loadMore)="state.loadMore()" />
      }
    } @else {
      <app-loading-state [for]="state.topic" [failed]="state.end() === 'failure'" (retry)="state.load()">
        <div class="card" aria-busy="true">
          @for (width of [45, 30, 55, 35, 50, 40]; track $index) {
            <div class="skeleton">
              <ion-skeleton-text animated />
              <ion-skeleton-text animated [style.inline-size.%]="width" />
            </div>
          }
        </div>
      </app-loading-state>
    }
  `,
  styles: `
    :host {
      display: contents;
    }
    ion-spinner {
      display: block;
      margin: 20vh auto;
    }
    .card {
      display: block;
      overflow: hidden;
    }
    .skeleton {
      display: flex;
      align-items: center;
      gap: var(--space-m);
      padding: 10px var(--space-m);
    }
    .skeleton > :first-child {
      inline-size: 48px;
      block-size: 48px;
    }
  `,
})
export class ResourceListComponent {
  readonly list = input.required<ListState>();
  readonly emptyText = input<LabelOrText>('SHARED.no_data_to_show');
  readonly emptyIcon = input('list');

  constructor() {
    // Infinite scroll needs a scroll event, which a list that is shorter than the screen never gets.
    afterRenderEffect(() => {
      const list = this.list();
      // Estimated, because Ionic's rows have no height until a later frame.
      const isShort = list.visible().length * MIN_ROW_HEIGHT_PX < innerHeight;
      if (isShort && list.end() === 'more') untracked(() => list.loadMore());
    });
  }

  protected drop({ detail }: ReorderEndCustomEvent): void {
    detail.complete(false); // Angular moves the row, not Ionic.
    void this.list().move?.(detail.from, detail.to);
  }
}
