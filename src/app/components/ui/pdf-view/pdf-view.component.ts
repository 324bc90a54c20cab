import {
  afterNextRender,
  Component,
  DestroyRef,
  effect,
  ElementRef,
  inject,
  input,
  resource,
  signal,
  viewChild,
  ViewEncapsulation,
} from '@angular/core';
import {
  getDocument,
  PDFWorker,
  TextLayer,
  type PDFDocumentProxy,
  type PDFPageProxy,
} from 'pdfjs-dist/legacy/build/pdf.mjs';
import { LoadingStateComponent } from '../loading-state/loading-state.component.ts';

const MARGIN_PX = 8;

/** Shows the pages of a PDF file and fills its parent's height. At zoom 1, a whole page fits the view. */
@Component({
  selector: 'app-pdf-view',
  imports: [LoadingStateComponent],
  // The pages are created outside the template, so encapsulated styles would not apply to them.
  encapsulation: ViewEncapsulation.None,
  host: { tabindex: '0' },
  template: `
    @if (!pages.hasValue()) {
      <app-loading-state [failed]="pages.status() === 'error'" (retry)="pages.reload()" />
    }
    <div #container></div>
  `,
  styleUrl: './pdf-view.component.css',
})
export class PdfViewComponent {
  readonly src = input.required<string>();
  readonly zoom = input(1);

  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly container = viewChild.required<ElementRef<HTMLElement>>('container');
  private readonly size = signal({ width: 0, height: 0 });
  private stopWorker = () => {};

  protected readonly pages = resource({
    params: this.src,
    loader: async ({ params: url }) => {
      const { worker, failure } = this.startWorker();
      return loadPages(await Promise.race([getDocument({ url, worker }).promise, failure]));
    },
  });

  constructor() {
    // The outer size is used, because it does not change when a scroll bar appears.
    const resizeObserver = new ResizeObserver(() => {
      const { offsetWidth: width, offsetHeight: height } = this.host;
      if (width) this.size.set({ width, height });
    });
    afterNextRender(() => resizeObserver.observe(this.host, { box: 'border-box' }));
    inject(DestroyRef).onDestroy(() => {
      resizeObserver.disconnect();
      this.stopWorker();
    });
    effect(onCleanup => {
      if (!this.pages.hasValue() || !this.size().width) return;
      const observer = this.layOut(this.pages.value());
      onCleanup(() => observer.disconnect());
    });
  }

  /** Every attempt needs a new worker: its file can get lost on the way, and pdf.js would wait for it forever. */
  private startWorker(): { worker: PDFWorker; failure: Promise<never> } {
    this.stopWorker();
    const thread = new Worker(new URL('./pdf.worker', import.meta.url), { type: 'module' });
    const worker = PDFWorker.create({ port: thread });
    this.stopWorker = () => {
      worker.destroy();
      thread.terminate();
    };
    const failure = new Promise<never>((_, reject) => {
      thread.onerror = () => reject(new Error('The PDF worker did not load'));
    });
    return { worker, failure };
  }

  /** Adds an empty sheet per page, so that the scroll bar is right, and renders each when it comes near the view. */
  private layOut(pages: readonly PDFPageProxy[]): IntersectionObserver {
    const renderers = new Map<Element, () => Promise<void>>();
    const observer = new IntersectionObserver(
      entries => {
        for (const { target } of entries.filter(entry => entry.isIntersecting)) {
          observer.unobserve(target);
          void renderers.get(target)?.();
        }
      },
      { root: this.host, rootMargin: '400px' },
    );
    const { width: viewWidth, height: viewHeight } = this.size();
    for (const page of pages) {
      const { width, height } = page.getViewport({ scale: 1 });
      const fit = Math.min((viewWidth - 2 * MARGIN_PX) / width, (viewHeight - 2 * MARGIN_PX) / height);
      const scale = fit * this.zoom();
      const sheet = Object.assign(document.createElement('div'), { className: 'pdf-page' });
      Object.assign(sheet.style, { width: `${width * scale}px`, height: `${height * scale}px` });
      renderers.set(sheet, () => renderPage(page, scale, sheet));
      observer.observe(sheet);
    }
    this.container().nativeElement.replaceChildren(...renderers.keys());
    return observer;
  }
}

const loadPages = (file: PDFDocumentProxy) =>
  Promise.all(Array.from({ length: file.numPages }, (_, index) => file.getPage(index + 1)));

async function renderPage(page: PDFPageProxy, scale: number, sheet: HTMLElement): Promise<void> {
  const viewport = page.getViewport({ scale });
  const pixelRatio = Math.min(devicePixelRatio, 3);
  const canvas = document.createElement('canvas');
  canvas.width = viewport.width * pixelRatio;
  canvas.height = viewport.height * pixelRatio;
  const container = Object.assign(document.createElement('div'), { className: 'pdf-text' });
  sheet.style.setProperty('--total-scale-factor', String(scale));
  sheet.append(canvas, container);
  await page.render({ canvas, viewport, transform: [pixelRatio, 0, 0, pixelRatio, 0, 0] }).promise;
  await new TextLayer({ textContentSource: page.streamTextContent(), container, viewport }).render();
}
