import { afterRenderEffect, Component, input, output, viewChild } from '@angular/core';
import { IonButton, IonInfiniteScroll, IonInfiniteScrollContent } from '@ionic/angular';
import { TranslatePipe } from '@ngx-translate/core';

/** What comes below the last row of a list that is loaded page by page. */
export type ListEnd = 'more' | 'nothing' | 'failure';

/** Asks for the next page when somebody scrolls near the end of a list, and again after a failure when they wish. */
@Component({
  selector: 'app-load-more',
  imports: [IonButton, IonInfiniteScroll, IonInfiniteScrollContent, TranslatePipe],
  template: `
    @switch (end()) {
      @case ('more') {
        <ion-infinite-scroll threshold="100px" (ionInfinite)="wanted.emit()">
          <ion-infinite-scroll-content loadingSpinner="bubbles" [loadingText]="loadingText()" />
        </ion-infinite-scroll>
      }
      @case ('failure') {
        <p>
          {{ 'SHARED.some_issue_msg' | translate }}
          <ion-button fill="outline" size="small" (click)="wanted.emit()">
            {{ 'SHARED.retry' | translate }}
          </ion-button>
        </p>
      }
    }
  `,
  styles: `
    p {
      display: grid;
      justify-items: center;
      gap: var(--space-s);
      color: var(--ink-soft);
      text-align: center;
    }
  `,
})
export class LoadMoreComponent {
  /** All rows so far: when they change, the next page has come. */
  readonly rows = input.required<readonly unknown[]>();
  readonly end = input.required<ListEnd>();
  readonly loadingText = input('');
  readonly wanted = output();

  private readonly scroll = viewChild(IonInfiniteScroll);

  constructor() {
    afterRenderEffect(() => {
      this.rows();
      void this.scroll()?.complete();
    });
  }
}
