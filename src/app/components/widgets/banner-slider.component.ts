import { Component, computed, inject, input } from '@angular/core';
import type { WithId } from '#domain/cloud/values';
import type { WidgetSlide } from '#domain/page/widget';
import { BannerLinks } from '#app/services/widgets/banner-links';
import { ImagePreloaderDirective } from '../ui/images/image-preloader.directive.ts';
import { screenWidth } from '../ui/images/screen-width.ts';
import { SlideComponent, SlidesComponent } from '../ui/slides/slides.component.ts';
import { widgetImageUrl } from './widget-image.ts';

/** An autoplaying carousel of banners, each with a link. */
@Component({
  selector: 'app-banner-slider',
  imports: [ImagePreloaderDirective, SlideComponent, SlidesComponent],
  template: `
    <app-slides autoplay="5000" dots gap="16" [loop]="slides().length > 1">
      @for (slide of loopedSlides(); track $index) {
        <app-slide>
          <button type="button" [attr.aria-label]="slide.link?.name" (click)="links.bannerLink(slide)">
            <img [targetSource]="imageUrl(slide)" alt="" />
          </button>
        </app-slide>
      }
    </app-slides>
  `,
  styleUrl: './banner.css',
})
export class BannerSliderComponent {
  readonly slides = input.required<readonly WithId<WidgetSlide>[]>();

  protected readonly loopedSlides = computed(() =>
    this.slides().length > 1 ? [...this.slides(), this.slides()[0]] : this.slides(),
  );
  protected readonly links = inject(BannerLinks);

  protected readonly imageUrl = ({ image }: WidgetSlide) => widgetImageUrl(image, screenWidth);
}
