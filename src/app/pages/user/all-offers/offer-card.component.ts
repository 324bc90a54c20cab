import { Component, computed, inject, input } from '@angular/core';
import { LINK_TYPES } from '#domain/links/link-kind';
import type { Offer } from '#domain/promo/offer';
import { ImagePreloaderDirective } from '#app/components/ui/images/image-preloader.directive';
import { SafeHtmlPipe } from '#app/components/ui/rich-text/safe-html.pipe';
import { SlideComponent, SlidesComponent, withLoopCopies } from '#app/components/ui/slides/slides.component';
import { IonIcon } from '#app/platform/ionic';
import { BannerLinks } from '#app/services/widgets/banner-links';

/** An offer's images, name and description. A tap anywhere follows its link; the name is the keyboard's way to it. */
@Component({
  selector: 'app-offer-card',
  host: { class: 'card', role: 'article', '[class.linked]': 'hasLink()', '(click)': 'onClickOffer($event)' },
  imports: [ImagePreloaderDirective, IonIcon, SafeHtmlPipe, SlideComponent, SlidesComponent],
  template: `
    @if (imageUrls().length > 1) {
      <app-slides autoplay="5000" dots loop [attr.aria-label]="offer().name">
        @for (url of imageUrls(); track $index) {
          <app-slide><img alt="" [targetSource]="url" [previewSource]="$index ? url : ''" /></app-slide>
        }
      </app-slides>
    } @else if (imageUrls()[0]; as url) {
      <img alt="" [targetSource]="url" />
    }
    <h2>
      @if (hasLink()) {
        <button type="button" class="bare-button">
          <bdi>{{ offer().name }}</bdi>
          <ion-icon name="chevron-forward" aria-hidden="true" />
        </button>
      } @else {
        <bdi>{{ offer().name }}</bdi>
      }
    </h2>
    @if (offer().description; as description) {
      <div class="rich-text" [innerHTML]="description | safeHtml"></div>
    }
  `,
  styleUrl: './offer-card.component.css',
})
export class OfferCardComponent {
  readonly offer = input.required<Offer>();

  private readonly links = inject(BannerLinks);

  protected readonly imageUrls = computed(() =>
    withLoopCopies((this.offer().images ?? []).map(({ mob, url }) => mob || url).filter(Boolean)),
  );
  protected readonly hasLink = computed(
    () => (this.offer().link?.link?.type ?? LINK_TYPES.none) !== LINK_TYPES.none,
  );

  protected onClickOffer({ target }: Event): void {
    // The description's own links and the carousel's arrows do something else.
    if ((target as Element).closest('a[href], app-slides button')) return;
    void this.links.bannerLink(this.offer().link ?? {});
  }
}
