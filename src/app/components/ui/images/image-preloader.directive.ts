import {
  DestroyRef,
  Directive,
  ElementRef,
  afterNextRender,
  effect,
  inject,
  input,
  linkedSignal,
  signal,
  untracked,
} from '@angular/core';
import { snapshotImages } from '#app/platform/startup-snapshot/snapshot-images';
import { onNearViewport } from './on-near-viewport.ts';

const MISSING_IMAGE = 'assets/img/img-preloader.png';
/** A plain tint that fills the element. It needs no request, so it also replaces the icon above while offline. */
const PLACEHOLDER = `data:image/svg+xml,<svg xmlns="http://www.w3.org/2000/svg"><rect width="100%" height="100%" rx="8" fill-opacity=".04"/></svg>`;

interface DisplayedImage {
  url: string;
  /** Width divided by height. */
  ratio?: number;
}

/** The images that have been loaded since the app started, by URL. */
const loadedImages = new Map<string, DisplayedImage>();

/**
 * Images that load before their elements exist: those of the startup snapshot and of `preloadImage`. They can be complete
 * long before their load event, for which the page has no time while it starts.
 */
const earlyImages = new Map(snapshotImages);

/**
 * Lazy-loads an image and shows a placeholder meanwhile: `<img [targetSource]="product.coverPic.url">`.
 * Loading starts when the element nears the viewport. An image that has been loaded before is shown at once.
 * Set the element's size in CSS to avoid a layout shift. `--image-ratio` is set once the image has loaded.
 */
@Directive({
  selector: 'img[targetSource]',
  host: {
    '[src]': 'displayed()?.url ?? (previewSource() || placeholder)',
    '(error)': 'showFallback()',
    '[style.--image-ratio]': 'displayed()?.ratio',
    decoding: 'async',
  },
})
export class ImagePreloaderDirective {
  readonly targetSource = input.required<string>();
  /** URL of an already cached thumbnail to show instead of the placeholder. */
  readonly previewSource = input<string | undefined>('');
  protected readonly placeholder = PLACEHOLDER;
  /** Stays the previous target's image until the new one has loaded. */
  protected readonly displayed = linkedSignal<string, DisplayedImage | undefined>({
    source: this.targetSource,
    computation: (url, previous) => findLoadedImage(url) ?? previous?.value,
  });
  private readonly isNearViewport = signal(false);

  constructor() {
    const element = inject<ElementRef<HTMLImageElement>>(ElementRef).nativeElement;
    const destroyRef = inject(DestroyRef);
    effect(onCleanup => {
      const url = this.targetSource();
      if (!this.isNearViewport() || untracked(this.displayed)?.url === url) return;
      const image = loadImage(url, loaded => this.displayed.set(loaded));
      image.onerror = () => this.displayed.set({ url: MISSING_IMAGE });
      onCleanup(() => (image.onload = image.onerror = null));
    });
    afterNextRender(() => destroyRef.onDestroy(onNearViewport(element, () => this.isNearViewport.set(true))));
  }

  protected showFallback(): void {
    const failed = this.displayed()?.url;
    this.displayed.set({ url: !failed || failed === MISSING_IMAGE ? PLACEHOLDER : MISSING_IMAGE });
  }
}

/** Loads an image before its element exists, which then shows it at once. */
export function preloadImage(url: string): void {
  if (url && !earlyImages.has(url) && !findLoadedImage(url)) earlyImages.set(url, loadImage(url));
}

function loadImage(url: string, onLoad?: (image: DisplayedImage) => void): HTMLImageElement {
  const image = new Image();
  image.onload = () => {
    const loaded = { url, ratio: findRatio(image) };
    if (!url.startsWith('data:')) loadedImages.set(url, loaded);
    onLoad?.(loaded);
  };
  image.src = url;
  return image;
}

function findLoadedImage(url: string): DisplayedImage | undefined {
  const image = earlyImages.get(url);
  const isComplete = image?.complete && image.naturalWidth > 0;
  return loadedImages.get(url) ?? (isComplete ? { url, ratio: findRatio(image) } : undefined);
}

const findRatio = ({ naturalWidth, naturalHeight }: HTMLImageElement): number | undefined =>
  naturalWidth / naturalHeight || undefined;
