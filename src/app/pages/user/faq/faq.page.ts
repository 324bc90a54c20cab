import { Component, inject, signal } from '@angular/core';
import type { ContactSettings } from '#domain/settings/contact-settings';
import { EmptyStateComponent } from '#app/components/ui/empty-state/empty-state.component';
import { LoadingStateComponent } from '#app/components/ui/loading-state/loading-state.component';
import { PageHeaderComponent } from '#app/components/ui/page-header/page-header.component';
import { IonContent, IonIcon } from '#app/platform/ionic';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { ContactInfo } from '#app/services/shared/contact-info';

/** Frequently asked questions, with one answer open at a time. */
@Component({
  selector: 'app-faq',
  imports: [
    EmptyStateComponent,
    IonContent,
    IonIcon,
    LoadingStateComponent,
    PageHeaderComponent,
    TranslatePipe,
  ],
  template: `
    <app-page-header menuBtn [headerTxt]="'FAQ.faq' | translate" />
    <ion-content class="ion-padding">
      @if (faq(); as faq) {
        @for (entry of faq; track $index) {
          @let isOpen = $index === activeAnswer();
          <section class="card" [class.open]="isOpen">
            <h2>
              <button
                type="button"
                class="bare-button"
                [attr.aria-expanded]="isOpen"
                (click)="activeAnswer.set($index)"
              >
                <bdi>{{ entry.quest }}</bdi>
                <ion-icon name="chevron-down" aria-hidden="true" />
              </button>
            </h2>
            <div class="answer">
              <div>
                <p dir="auto">{{ entry.ans }}</p>
              </div>
            </div>
          </section>
        } @empty {
          <app-empty-state icon="help-circle-outline" [title]="'SELECT_POLICY.no_content' | translate" />
        }
      } @else {
        <app-loading-state [failed]="hasFailed()" (retry)="load()" />
      }
    </ion-content>
  `,
  styleUrl: './faq.page.css',
})
export default class FaqPage {
  /** Undefined until the server responds. */
  protected readonly faq = signal<ContactSettings['faq']>(undefined);
  protected readonly hasFailed = signal(false);
  protected readonly activeAnswer = signal<number | undefined>(undefined);

  private readonly contactInfo = inject(ContactInfo);

  ionViewWillEnter(): void {
    void this.load();
  }

  protected async load(): Promise<void> {
    this.hasFailed.set(false);
    const { faq } = await this.contactInfo.getFaqData();
    if (faq) this.faq.set(faq);
    else this.hasFailed.set(true);
  }
}
