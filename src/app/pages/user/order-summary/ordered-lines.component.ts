import { Component, computed, inject } from '@angular/core';
import type { CartItem } from '#domain/cart/cart-item';
import { isOrderable } from '#domain/cart/cart-price';
import type { OrderLine } from '#domain/order/order-line';
import { imageUrl } from '#domain/product/image';
import { FieldErrorComponent } from '#app/components/ui/field-error/field-error.component';
import { ImageAttachmentsComponent } from '#app/components/ui/images/image-attachments.component';
import { ItemDescriptionComponent } from '#app/components/cart/item-description/item-description.component';
import { ImagePreloaderDirective } from '#app/components/ui/images/image-preloader.directive';
import { screenWidth } from '#app/components/ui/images/screen-width';
import { CurrencyPipe } from '#app/components/ui/price/currency.pipe';
import { PriceComponent } from '#app/components/ui/price/price.component';
import { IonButton, IonIcon, IonSkeletonText } from '#app/platform/ionic';
import { IonTextarea } from '#app/platform/ionic-lazy';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { ImagePicker } from '#app/services/shared/image-picker';
import { CheckoutState } from './checkout.state.ts';

/** Lists the order's lines, each with a note field if the shop allows comments. */
@Component({
  selector: 'app-ordered-lines',
  imports: [
    ImageAttachmentsComponent,
    CurrencyPipe,
    FieldErrorComponent,
    ImagePreloaderDirective,
    IonButton,
    IonIcon,
    IonSkeletonText,
    IonTextarea,
    ItemDescriptionComponent,
    PriceComponent,
    TranslatePipe,
  ],
  templateUrl: './ordered-lines.component.html',
  styleUrl: './ordered-lines.component.css',
})
export class OrderedLinesComponent {
  protected readonly checkout = inject(CheckoutState);
  private readonly imagePicker = inject(ImagePicker);

  protected readonly commentImages = computed(() => this.checkout.choices.current().commentImages);
  protected readonly isPriced = computed(() => this.checkout.products().length > 0);
  protected readonly lines = computed((): readonly (CartItem & Partial<OrderLine>)[] =>
    this.isPriced() ? this.checkout.products() : this.checkout.lines(),
  );

  protected readonly lineImageUrl = ({ img }: CartItem) => imageUrl(img, screenWidth);
  protected readonly isOrderable = isOrderable;
  /** Undefined for a product that has lost its price. */
  protected readonly amountOf = (line: CartItem) =>
    line.price || isOrderable(line) ? line.price * line.quantity : undefined;

  protected addCommentImages(productId: string): void {
    void this.imagePicker.imageActionSheet(chosen =>
      this.changeImages(productId, images => [...images, ...chosen]),
    );
  }

  protected removeCommentImage(productId: string, index: number): void {
    this.changeImages(productId, images => images.filter((_, i) => i !== index));
  }

  private changeImages(productId: string, change: (images: readonly string[]) => readonly string[]): void {
    const { choices } = this.checkout;
    const { commentImages = {} } = choices.current();
    choices.update({
      commentImages: { ...commentImages, [productId]: change(commentImages[productId] ?? []) },
    });
  }
}
