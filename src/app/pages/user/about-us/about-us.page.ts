import { Component, inject, signal } from '@angular/core';
import type { AboutContent } from '#domain/settings/shop-documents';
import { EmptyStateComponent } from '#app/components/ui/empty-state/empty-state.component';
import { LoadingStateComponent } from '#app/components/ui/loading-state/loading-state.component';
import { PageHeaderComponent } from '#app/components/ui/page-header/page-header.component';
import { SafeHtmlPipe } from '#app/components/ui/rich-text/safe-html.pipe';
import { Documents } from '#app/platform/cloud/documents';
import { IonContent } from '#app/platform/ionic';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { ErrorLog } from '#app/platform/log/error-log';

/** The shop's text about itself. */
@Component({
  selector: 'app-about-us',
  imports: [
    EmptyStateComponent,
    IonContent,
    LoadingStateComponent,
    PageHeaderComponent,
    SafeHtmlPipe,
    TranslatePipe,
  ],
  template: `
    <app-page-header menuBtn [headerTxt]="'ABOUT_US.header_text' | translate" />
    <ion-content class="ion-padding">
      @let page = pageData();
      @if (page) {
        <article class="card">
          @if (page.pageTitle) {
            <h1>
              <bdi>{{ page.pageTitle }}</bdi>
            </h1>
          }
          @if (page.bannerImageURL?.org; as url) {
            <img alt="" [src]="url" />
          }
          <div class="rich-text" [innerHTML]="page.pageContent | safeHtml"></div>
        </article>
      } @else if (page === null) {
        <app-empty-state icon="information-circle-outline" [title]="'SELECT_POLICY.no_content' | translate" />
      } @else {
        <app-loading-state [failed]="hasFailed()" (retry)="loadData()" />
      }
    </ion-content>
  `,
  styles: `
    article {
      display: grid;
      grid-template-columns: minmax(0, 1fr);
      gap: var(--page-margin);
      padding: var(--page-margin);
      line-height: 1.6;
    }
    h1 {
      margin: 0;
      font-size: var(--text-xl);
      font-weight: 700;
      text-align: center;
    }
    img {
      inline-size: 100%;
      max-block-size: 320px;
      border-radius: var(--radius-s);
      object-fit: contain;
    }
  `,
})
export default class AboutUsPage {
  /** Undefined while loading, and null if the shop has no such page. */
  protected readonly pageData = signal<AboutContent | null | undefined>(undefined);
  protected readonly hasFailed = signal(false);

  private readonly documents = inject(Documents);
  private readonly errors = inject(ErrorLog);

  constructor() {
    void this.loadData();
  }

  protected async loadData(): Promise<void> {
    this.hasFailed.set(false);
    const isLoaded = await this.errors.succeeds('about-us-page:loadData', async () =>
      this.pageData.set((await this.documents.read('pages/about')) ?? null),
    );
    this.hasFailed.set(!isLoaded);
  }
}
