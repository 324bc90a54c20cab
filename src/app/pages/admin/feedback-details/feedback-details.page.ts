import { Component, computed, inject, input } from '@angular/core';
import type { FeedbackImage } from '#domain/feedback/feedback';
import { ADMIN_KIT } from '#app/components/admin/index';
import { SlideComponent, SlidesComponent, withLoopCopies } from '#app/components/ui/slides/slides.component';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { ModalPages } from '#app/platform/navigation/modal-pages';

/** Modal with the whole text and the photos of one feedback. */
@Component({
  selector: 'app-feedback-details',
  imports: [ADMIN_KIT, SlideComponent, SlidesComponent, TranslatePipe],
  template: `
    <app-admin-page modal heading="FEEDBACK_DETAILS.header_text">
      <app-section heading="FEEDBACK_DETAILS.description">
        <p class="full" dir="auto">{{ desc() }}</p>
      </app-section>
      @if (images().length; as count) {
        <app-section heading="FEEDBACK_DETAILS.images">
          <app-slides class="full" loop [dots]="count > 1">
            @for (image of slides(); track $index) {
              @let isCopy = $index >= count;
              <app-slide [attr.aria-hidden]="isCopy || null">
                <button
                  type="button"
                  class="bare-button"
                  [attr.aria-label]="'SHARED.view' | translate"
                  [tabIndex]="isCopy ? -1 : 0"
                  (click)="modals.showImages(images(), $index % count)"
                >
                  <img alt="" [src]="image.mob || image.url" />
                </button>
              </app-slide>
            }
          </app-slides>
        </app-section>
      }
    </app-admin-page>
  `,
  styles: `
    p {
      margin: 0;
      overflow-wrap: anywhere;
      white-space: pre-line;
    }
    button,
    img {
      inline-size: 100%;
    }
    img {
      block-size: 35vh;
      object-fit: contain;
    }
  `,
})
export default class FeedbackDetailsPage {
  readonly desc = input('');
  readonly images = input<readonly FeedbackImage[]>([]);

  protected readonly modals = inject(ModalPages);
  protected readonly slides = computed(() => withLoopCopies(this.images()));
}
