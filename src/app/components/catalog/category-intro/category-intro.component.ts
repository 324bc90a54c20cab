import { Component, computed, input } from '@angular/core';
import type { Category } from '#domain/category/category';
import { ImagePreloaderDirective } from '../../ui/images/image-preloader.directive.ts';
import { SafeHtmlPipe } from '../../ui/rich-text/safe-html.pipe.ts';

/** What a category or a brand says of itself, above its products. */
@Component({
  selector: 'app-shelf-introduction',
  imports: [ImagePreloaderDirective, SafeHtmlPipe],
  template: `
    @if (banner(); as banner) {
      <img [targetSource]="banner" alt="" />
    }
    @if (shelf().description; as description) {
      <div class="written" [innerHTML]="description | safeHtml"></div>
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
    img + .written {
      margin-block-start: var(--space-m);
    }
    .written {
      margin-block-end: var(--space-m);
      color: var(--ink-soft);
    }
  `,
})
export class CategoryIntroComponent {
  readonly shelf = input.required<Partial<Pick<Category, 'banner' | 'description'>>>();

  protected readonly banner = computed(() => {
    const [banner] = [this.shelf().banner ?? []].flat();
    return banner?.mob || banner?.url;
  });
}
