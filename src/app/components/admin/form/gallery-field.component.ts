import { booleanAttribute, Component, inject, input, model } from '@angular/core';
import type { FormValueControl } from '@angular/forms/signals';
import type { StoredImage } from '#domain/product/image';
import { IonIcon } from '#app/platform/ionic';
import type { LabelKey } from '#app/platform/labels/label-keys';
import { LabelService } from '#app/platform/labels/label.service';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { ModalPages } from '#app/platform/navigation/modal-pages';
import { Dialogs } from '#app/services/dialogs/dialogs';
import { ImagePicker } from '#app/services/shared/image-picker';
import { ImagePreloaderDirective } from '../../ui/images/image-preloader.directive.ts';
import { FieldComponent, FieldControl, InputDirective } from './field.component.ts';

/** A stored image, or `{ url: 'data:…' }` for a new one. */
export interface GalleryImage extends StoredImage {
  cover?: boolean;
}

/** Several images. With `withCover`, the user marks one of them as the cover. */
@Component({
  selector: 'app-gallery-field',
  imports: [FieldComponent, ImagePreloaderDirective, InputDirective, IonIcon, TranslatePipe],
  templateUrl: './gallery-field.component.html',
  styleUrl: './gallery-field.component.css',
  host: { class: 'full' },
})
export class GalleryFieldComponent extends FieldControl implements FormValueControl<readonly GalleryImage[]> {
  readonly value = model<readonly GalleryImage[]>([]);
  readonly withCover = input(false, { transform: booleanAttribute });
  readonly addLabel = input<LabelKey>('NEW_PRODUCT.add_images');
  /** The maximum number of images. */
  readonly limit = input(Infinity);
  /** The toast for too many images. */
  readonly limitText = input<'SHARED.max_upload_limit_msg' | 'NEW_PRODUCT.max_product_img_limit'>(
    'SHARED.max_upload_limit_msg',
  );

  private readonly dialogs = inject(Dialogs);
  private readonly modals = inject(ModalPages);
  private readonly picker = inject(ImagePicker);
  private readonly labels = inject(LabelService);

  protected choose(): Promise<void> {
    if (this.value().length >= this.limit()) return this.reportLimit();
    return this.picker.imageActionSheet(urls => this.add(urls));
  }

  protected remove(index: number): void {
    this.value.update(images => images.toSpliced(index, 1));
  }

  protected makeCover(index: number): void {
    this.value.update(images => images.map((image, each) => ({ ...image, cover: each === index })));
  }

  protected zoom(index: number): Promise<unknown> {
    return this.modals.showImages(this.value(), index);
  }

  /** The first image of an empty gallery becomes its cover. */
  private add(urls: readonly string[]): void {
    const before = this.value();
    const added = [...new Set(urls)].filter(url => url && !before.some(image => image.url === url));
    const images = [...before, ...added.map(url => ({ url }))];
    if (images.length > this.limit()) void this.reportLimit();
    this.value.set(images.slice(0, Math.max(this.limit(), before.length)));
    if (this.withCover() && !before.length) this.makeCover(0);
  }

  private reportLimit(): Promise<void> {
    const text = this.labels.get(this.limitText(), { count: this.limit() });
    return this.dialogs.presentToast(text, 3000, 'above-footer');
  }
}
