import { Component, inject, input } from '@angular/core';
import type { WithId } from '#domain/cloud/values';
import type { WidgetSlide } from '#domain/page/widget';
import { widgetImageUrl } from '#domain/page/widget-image';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { BannerLinks } from '#app/services/widgets/banner-links';
import { ImagePreloaderDirective } from '../ui/images/image-preloader.directive.ts';

/** A single row of banners. */
@Component({
  selector: 'app-widget-images-banner',
  imports: [ImagePreloaderDirective, TranslatePipe],
  template: `
    @for (slide of slides(); track slide.id) {
      <button
        type="button"
        [attr.aria-label]="slide.link?.name || ('ADMIN_BANNERS.banner' | translate)"
        (click)="links.bannerLink(slide)"
      >
        <img [targetSource]="imageUrl(slide)" alt="" />
      </button>
    }
  `,
  styleUrl: './banner.css',
  styles: `
    :host {
      display: flex;
      align-items: center;
      gap: 10px;
    }
  `,
})
export class WidgetImagesBannerComponent {
  readonly slides = input.required<readonly WithId<WidgetSlide>[]>();

  protected readonly links = inject(BannerLinks);
  protected readonly imageUrl = ({ image }: WidgetSlide) => widgetImageUrl(image);
}
