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
      display: flex;
      flex-wrap: wrap;
      align-items: center;
      justify-content: center;
      gap: var(--space-m) var(--space-l);
      margin-block-end: var(--space-m);
    }
    :host:empty {
      display: none;
    }
    /* The banner is shown whole. The usual ratio reserves its space until it has loaded. */
    img {
      --ratio: var(--image-ratio, 20 / 9);
      inline-size: min(100%, 220px * var(--ratio));
      aspect-ratio: var(--ratio);
      border-radius: var(--radius-m);
      object-fit: contain;
    }
    /* Stands beside the banner where there is room. */
    .rich-text {
      flex: 1 1 20rem;
      min-inline-size: 0;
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
