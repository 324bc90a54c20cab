import { CurrencyPipe } from '@angular/common';
import { Component, computed, inject } from '@angular/core';
import { IonButton, IonIcon, IonSkeletonText, IonTextarea } from '@ionic/angular';
import { TranslatePipe } from '@ngx-translate/core';
import type { CartItem } from '#domain/cart/cart-item';
import { isOnSale } from '#domain/cart/cart-price';
import type { OrderLine } from '#domain/order/order-line';
import { addressOf } from '#domain/product/picture';
import { AttachedPicturesComponent } from '../../../components/pictures/attached-pictures.component.ts';
import { LineTextComponent } from '../../../components/line-text/line-text.component.ts';
import { ImagePreloaderDirective } from '../../../components/pictures/image-preloader.directive.ts';
import { screenWidth } from '../../../components/pictures/screen-width.ts';
import { PriceComponent } from '../../../components/price/price.component.ts';
import { PictureChoice } from '../../../services/shared/picture-choice.ts';
import { Checkout } from './checkout.ts';

/** What is being ordered, with room for the shopper's notes where the shop reads them. */
@Component({
  selector: 'app-ordered-lines',
  imports: [
    AttachedPicturesComponent,
    CurrencyPipe,
    ImagePreloaderDirective,
    IonButton,
    IonIcon,
    IonSkeletonText,
    IonTextarea,
    LineTextComponent,
    PriceComponent,
    TranslatePipe,
  ],
  templateUrl: './ordered-lines.component.html',
  styleUrl: './ordered-lines.component.css',
})
export class OrderedLinesComponent {
  protected readonly checkout = inject(Checkout);
  private readonly pictures = inject(PictureChoice);

  protected readonly isPriced = computed(() => this.checkout.products().length > 0);
  protected readonly lines = computed((): readonly (CartItem & Partial<OrderLine>)[] =>
    this.isPriced() ? this.checkout.products() : this.checkout.lines(),
  );

  protected readonly pictureOf = ({ img }: CartItem) => addressOf(img, screenWidth);
  protected readonly isOnSale = isOnSale;

  protected addCommentImages(productId: string): void {
    void this.pictures.imageActionSheet(chosen =>
      this.changeImages(productId, images => [...images, ...chosen]),
    );
  }

  protected removeCommentImage(productId: string, place: number): void {
    this.changeImages(productId, images => images.filter((_, at) => at !== place));
  }

  private changeImages(productId: string, change: (images: readonly string[]) => readonly string[]): void {
    this.checkout.commentImages.update(all => ({ ...all, [productId]: change(all[productId] ?? []) }));
  }
}
