import { Component, computed, inject, input } from '@angular/core';
import type { Widget } from '#domain/page/widget';
import { widgetImageUrl } from '#domain/page/widget-image';
import { ConfigService } from '#app/platform/config/config.service';
import { ExternalBrowser } from '#app/platform/device/external-browser';
import { IonIcon } from '#app/platform/ionic';
import { ImagePreloaderDirective } from '../ui/images/image-preloader.directive.ts';
import { SafeHtmlPipe } from '../ui/rich-text/safe-html.pipe.ts';

/** A rich text widget, optionally followed by an image or a video link. */
@Component({
  selector: 'app-content-block',
  imports: [ImagePreloaderDirective, IonIcon, SafeHtmlPipe],
  template: `
    @if (widget().description; as text) {
      <div class="rich-text" [innerHTML]="text | safeHtml"></div>
    }
    @if (kind() !== 'text-block') {
      <div class="cover">
        @if (imageUrl(); as url) {
          <img [targetSource]="url" alt="" />
        }
        @if (kind() === 'video-block') {
          <button type="button" aria-label="YouTube" (click)="openVideo()">
            <ion-icon name="play" aria-hidden="true" />
          </button>
        }
      </div>
    }
  `,
  styleUrl: './card.css',
  styles: `
    .rich-text {
      padding: 14px;
      overflow-x: auto; /* tables can be wider than the screen */
    }
    /* The last line of justified text. */
    .rich-text:dir(rtl) {
      text-align-last: right;
    }
    .rich-text:last-child {
      text-align: justify;
      hyphens: auto;
    }
    .cover {
      position: relative;
      min-block-size: 84px; /* room for the play button of a video without a picture */
    }
    /* On a wide page, the text stands beside the image. */
    @container (width >= 768px) {
      :host {
        max-inline-size: none;
      }
      .rich-text {
        max-inline-size: 45rem;
      }
      :host:has(.rich-text + .cover) {
        display: grid;
        grid-template-columns: repeat(2, minmax(0, 1fr));
        align-items: center;
      }
      .rich-text:not(:last-child) {
        padding: 24px;
        font-size: var(--text-l);
      }
    }
    button {
      position: absolute;
      inset: 0;
      display: grid;
      place-content: center;
      inline-size: 56px;
      block-size: 56px;
      margin: auto;
      border: 0;
      border-radius: var(--radius-full);
      background: var(--brand-strong);
      color: var(--on-brand);
      font-size: 28px;
      cursor: pointer;
    }
  `,
})
export class ContentBlockComponent {
  readonly kind = input.required<'text-block' | 'image-block' | 'video-block'>();
  readonly widget = input.required<Widget>();

  protected readonly imageUrl = computed(
    () =>
      widgetImageUrl(this.widget().coverImage) ||
      (this.kind() === 'image-block' ? 'assets/img/img-preloader.png' : ''),
  );
  private readonly browser = inject(ExternalBrowser);
  private readonly config = inject(ConfigService);

  protected openVideo(): void {
    this.browser.open(`${this.config.environment.videoSite}/watch/${this.widget().videoID ?? ''}`);
  }
}
