import { Component, computed, input } from '@angular/core';
import type { Category } from '#domain/category/category';
import { ImagePreloaderDirective } from '../../ui/images/image-preloader.directive.ts';
import { SafeHtmlPipe } from '../../ui/rich-text/safe-html.pipe.ts';

/** The banner and description of a category or brand, shown above its products. */
@Component({
  selector: 'app-category-intro',
  imports: [ImagePreloaderDirective, SafeHtmlPipe],
  template: `
    @if (banner(); as banner) {
      <img [targetSource]="banner" alt="" />
    }
    @if (category().description; as description) {
      <div class="rich-text" [innerHTML]="description | safeHtml"></div>
    }
  `,
  styles: `
    :host {
      display: block;
    }
    img {
      display: block;
      inline-size: 100%;
      aspect-ratio: 5 / 2;
      max-block-size: 260px;
      border-radius: var(--radius-m);
      object-fit: cover;
    }
    img + .rich-text {
      margin-block-start: var(--space-m);
    }
    .rich-text {
      margin-block-end: var(--space-m);
      color: var(--color-text-secondary);
    }
  `,
})
export class CategoryIntroComponent {
  readonly category = input.required<Partial<Pick<Category, 'banner' | 'description'>>>();

  protected readonly banner = computed(() => {
    const [banner] = [this.category().banner ?? []].flat();
    return banner?.mob || banner?.url;
  });
}
