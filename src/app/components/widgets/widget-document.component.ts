import { Component, computed, inject, input } from '@angular/core';
import type { Widget } from '#domain/page/widget';
import { widgetImageUrl } from '#domain/page/widget-image';
import { ExternalBrowser } from '#app/platform/device/external-browser';
import { IonButton } from '#app/platform/ionic';
import { ImagePreloaderDirective } from '../ui/images/image-preloader.directive.ts';

/** A widget that links to a PDF, such as a price list. */
@Component({
  selector: 'app-widget-document',
  imports: [ImagePreloaderDirective, IonButton],
  template: `
    @if (imageUrl(); as url) {
      <img [targetSource]="url" alt="" />
    }
    <div>
      @if (widget().description; as text) {
        <p>
          <bdi>{{ text }}</bdi>
        </p>
      }
      <ion-button expand="block" shape="round" (click)="browser.open(widget().pdfUrl)">
        <bdi>{{ widget().btnTxt }}</bdi>
      </ion-button>
    </div>
  `,
  styleUrl: './card.css',
  styles: `
    p {
      margin: 14px 14px 0;
    }
    ion-button {
      margin: 14px;
    }
    /* On a wide page, the text and the button stand beside the image. */
    @container (width >= 768px) {
      :host:has(img) {
        display: grid;
        grid-template-columns: repeat(2, minmax(0, 1fr));
        align-items: center;
        max-inline-size: none;
      }
      p {
        font-size: var(--text-l);
      }
      div {
        padding: 10px;
      }
    }
  `,
})
export class WidgetDocumentComponent {
  readonly widget = input.required<Widget>();

  protected readonly browser = inject(ExternalBrowser);
  protected readonly imageUrl = computed(() => widgetImageUrl(this.widget().coverImage));
}
