import { Component, computed, inject, input } from '@angular/core';
import type { WithId } from '#domain/cloud/values';
import type { WidgetSlide } from '#domain/page/widget';
import { widgetImageUrl } from '#domain/page/widget-image';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { BannerLinks } from '#app/services/widgets/banner-links';
import { ImagePreloaderDirective } from '../ui/images/image-preloader.directive.ts';
import { screenWidth } from '../ui/images/screen-width.ts';
import { SlideComponent, SlidesComponent, withLoopCopies } from '../ui/slides/slides.component.ts';

/** An autoplaying carousel of banners, each with a link. */
@Component({
  selector: 'app-widget-banner-slider',
  imports: [ImagePreloaderDirective, SlideComponent, SlidesComponent, TranslatePipe],
  template: `
    <app-slides
      autoplay="5000"
      gap="16"
      loop
      [class.several]="slides().length > 1"
      [dots]="slides().length > 1"
    >
      @for (slide of loopedSlides(); track $index) {
        @let isCopy = $index >= slides().length;
        <app-slide [attr.aria-hidden]="isCopy || null">
          <button
            type="button"
            [attr.aria-label]="slide.link?.name || ('ADMIN_BANNERS.banner' | translate)"
            [tabIndex]="isCopy ? -1 : 0"
            (click)="links.bannerLink(slide)"
          >
            <img
              [targetSource]="imageUrl(slide)"
              [previewSource]="$index === slides().length ? imageUrl(slide) : ''"
              alt=""
            />
          </button>
        </app-slide>
      }
    </app-slides>
  `,
  styleUrl: './banner.css',
  styles: `
    app-slides {
      --arrow-inset: -20px; /* beside the headline */
    }
    app-slide {
      align-self: center;
    }
    @media (width >= 768px) {
      .several {
        --per-view: 2;
      }
    }
  `,
})
export class WidgetBannerSliderComponent {
  readonly slides = input.required<readonly WithId<WidgetSlide>[]>();

  protected readonly loopedSlides = computed(() => withLoopCopies(this.slides()));
  protected readonly links = inject(BannerLinks);

  protected readonly imageUrl = ({ image }: WidgetSlide) => widgetImageUrl(image, screenWidth);
}
