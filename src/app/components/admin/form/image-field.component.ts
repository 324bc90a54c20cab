import { Component, inject, input, model } from '@angular/core';
import type { FormValueControl } from '@angular/forms/signals';
import type { StoredImage } from '#domain/product/image';
import { IonButton, IonIcon } from '#app/platform/ionic';
import type { LabelKey } from '#app/platform/labels/label-keys';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { ModalPages } from '#app/platform/navigation/modal-pages';
import { ImagePicker } from '#app/services/shared/image-picker';
import { ImagePreloaderDirective } from '../../ui/images/image-preloader.directive.ts';
import { FieldComponent, FieldControl } from './field.component.ts';

/** One image. The value is the stored image, `{ url: 'data:…' }` for a new one, or `{}` for none. */
@Component({
  selector: 'app-image-field',
  imports: [FieldComponent, ImagePreloaderDirective, IonButton, IonIcon, TranslatePipe],
  template: `
    <app-field [control]="this">
      <div role="group" tabindex="-1" [attr.aria-labelledby]="id + '-label'" [attr.aria-invalid]="!!error()">
        @if (value().url; as url) {
          <button type="button" class="bare-button frame" (click)="zoom(url)">
            <img [alt]="'SHARED.view' | translate" [targetSource]="value().mob || url" />
          </button>
          <div class="actions">
            <ion-button fill="clear" size="small" [disabled]="disabled()" (click)="choose()">
              <span class="sentence-case">{{ uploadLabel() | translate }}</span>
            </ion-button>
            <ion-button
              fill="clear"
              size="small"
              color="medium"
              [disabled]="disabled()"
              (click)="value.set({})"
            >
              {{ 'ADMIN_SETTINGS.remove' | translate }}
            </ion-button>
          </div>
        } @else {
          <button type="button" class="bare-button frame empty" [disabled]="disabled()" (click)="choose()">
            <ion-icon name="images-outline" aria-hidden="true" />
            <span class="sentence-case">{{ uploadLabel() | translate }}</span>
          </button>
        }
      </div>
    </app-field>
  `,
  styles: `
    .frame {
      display: flex;
      inline-size: 100%;
      block-size: 8.5rem;
      overflow: hidden;
      border: 1px solid var(--color-divider);
      border-radius: var(--radius-s);
      background: var(--color-background);
    }
    img {
      inline-size: 100%;
      block-size: 100%;
      object-fit: contain;
    }
    .empty {
      flex-direction: column;
      gap: var(--space-xs);
      border: 1px dashed var(--color-outline);
      background: none;
      color: var(--brand-strong);
      font-weight: 700;
    }
    ion-icon {
      font-size: 26px;
    }
    .actions {
      display: flex;
      justify-content: space-between;
      margin-block: var(--space-xs) calc(-1 * var(--space-s));
      margin-inline: calc(-1 * var(--space-m));
    }
    ion-button {
      margin: 0;
    }
  `,
})
export class ImageFieldComponent extends FieldControl implements FormValueControl<Partial<StoredImage>> {
  readonly value = model<Partial<StoredImage>>({});
  readonly uploadLabel = input<LabelKey>('ADD_BRAND.upload_image');

  private readonly modals = inject(ModalPages);
  private readonly picker = inject(ImagePicker);

  protected choose(): Promise<void> {
    return this.picker.imageActionSheet(([url]) => url && this.value.set({ url }));
  }

  protected zoom(url: string): Promise<unknown> {
    return this.modals.showImages([{ url }]);
  }
}
