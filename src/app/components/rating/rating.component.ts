import { Component, inject, input, model, output, signal } from '@angular/core';
import { MAX_PUBLIC_NAME_LENGTH, MAX_RATING_PHOTOS, MAX_REVIEW_LENGTH } from '#domain/rating/rating';
import { IonButton, IonContent, IonFooter, IonToolbar } from '#app/platform/ionic';
import { IonInput, IonTextarea } from '#app/platform/ionic-lazy';
import { LabelService } from '#app/platform/labels/label.service';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import type { RatingDraft } from '#app/services/rating/rating.topics';
import { ImagePicker } from '#app/services/shared/image-picker';
import { UserService } from '#app/services/user/user.service';
import { findExcessLength } from '../ui/field-error/excess-length.ts';
import { FieldErrorComponent, type FieldError } from '../ui/field-error/field-error.component.ts';
import { ImageAttachmentsComponent } from '../ui/images/image-attachments.component.ts';
import { StarRatingComponent } from '../ui/rating/star-rating.component.ts';

/** The content and footer of a rating modal. Projected content goes above the form. The host validates and saves. */
@Component({
  selector: 'app-rating',
  imports: [
    FieldErrorComponent,
    ImageAttachmentsComponent,
    IonButton,
    IonContent,
    IonFooter,
    IonInput,
    IonTextarea,
    IonToolbar,
    StarRatingComponent,
    TranslatePipe,
  ],
  templateUrl: './rating.component.html',
  styles: `
    :host {
      display: contents;
    }
    ion-content {
      --background: var(--color-surface);
    }
    section {
      padding-block: var(--space-l);
      border-block-start: 1px solid var(--color-divider);
    }
    section:first-child {
      padding-block-start: 0;
      border: 0;
    }
    h2 {
      margin: 0;
      font-size: var(--text-l);
      font-weight: 700;
    }
    p {
      margin-block: 2px var(--space-m);
      color: var(--color-text-secondary);
      font-size: var(--text-s);
    }
  `,
})
export class RatingComponent {
  readonly type = input.required<'order' | 'product'>();
  readonly stars = model(5);
  readonly error = input<FieldError<'userName'>>();
  readonly rateEvent = output<RatingDraft>();

  private readonly imagePicker = inject(ImagePicker);
  private readonly labels = inject(LabelService);

  protected readonly limits = {
    photos: MAX_RATING_PHOTOS,
    name: MAX_PUBLIC_NAME_LENGTH,
  };
  protected readonly photos = signal<readonly string[]>([]);
  protected readonly review = signal('');
  protected readonly reviewError = signal<FieldError<'review'> | undefined>(undefined);
  protected readonly userName = signal(inject(UserService).getUserName().slice(0, MAX_PUBLIC_NAME_LENGTH));

  protected openImageActionSheet(): Promise<void> {
    return this.imagePicker.imageActionSheet(images =>
      this.photos.update(photos => [...photos, ...images].slice(0, MAX_RATING_PHOTOS)),
    );
  }

  protected removeImage(index: number): void {
    this.photos.update(photos => photos.toSpliced(index, 1));
  }

  protected callParentRate(): void {
    const message = findExcessLength(this.labels, this.review(), MAX_REVIEW_LENGTH);
    if (message) return this.reviewError.set({ field: 'review', message });
    const photos = this.photos().map(url => ({ url }));
    this.rateEvent.emit({ rating: this.stars(), review: this.review(), userName: this.userName(), photos });
  }
}
