import { inject, Service } from '@angular/core';
import { placeholderUrl } from '#domain/product/image';
import type { Product } from '#domain/product/product';
import { plainText } from '#domain/text/plain-text';
import { ConfigService } from '#app/platform/config/config.service';
import { ShareSheet } from '#app/platform/device/share-sheet';
import { LabelService } from '#app/platform/labels/label.service';
import { MoneyFormat } from '#app/platform/labels/money-format';
import { ActionSheets } from '#app/services/dialogs/action-sheets';
import { Dialogs } from '#app/services/dialogs/dialogs';
import { SharedLinks } from '#app/services/shared/shared-links';

/** The markup that ends a line of a description. */
const LINE_BREAK = /<(?:br|\/p|\/div|\/li|\/h\d)\b[^>]*>/i;

/** Shares a product's link, images or description with other apps. */
@Service()
export class ProductSharing {
  private readonly actionSheets = inject(ActionSheets);
  private readonly config = inject(ConfigService);
  private readonly dialogs = inject(Dialogs);
  private readonly labels = inject(LabelService);
  private readonly money = inject(MoneyFormat);
  private readonly links = inject(SharedLinks);
  private readonly sheet = inject(ShareSheet);

  /** `price` is undefined if the user is not allowed to see it. */
  async share(product: Product, price: number | undefined): Promise<void> {
    // Without a share sheet, only the link can be passed on.
    if (!this.config.environment.shareCatalogue || !this.sheet.isSupported)
      return this.shareProduct(product, price);
    const { PRODUCT_DETAILS, SHARED } = this.labels.labels;
    await this.actionSheets.present({
      header: PRODUCT_DETAILS.choose_option,
      buttons: [
        {
          text: PRODUCT_DETAILS.share_product_details,
          icon: 'share-social-outline',
          handler: () => void this.shareProduct(product, price),
        },
        {
          text: PRODUCT_DETAILS.share_product_images,
          icon: 'images-outline',
          handler: () => void this.shareProductCatalogue(product),
        },
        {
          text: PRODUCT_DETAILS.share_product_description,
          icon: 'document-text-outline',
          handler: () => void this.shareProductDescription(product),
        },
        { text: SHARED.cancel, icon: 'close', role: 'cancel' },
      ],
    });
  }

  private async shareProduct(product: Product, price: number | undefined): Promise<void> {
    const { PRODUCT_DETAILS } = this.labels.labels;
    const { storeName } = this.config.environment;
    if (!product.dynamicLink) return this.dialogs.presentToast(PRODUCT_DETAILS.product_sharing_error);

    const names = { product: product.prodName, store: storeName };
    const offer =
      price === undefined
        ? this.labels.get('PRODUCT_DETAILS.on', names)
        : this.labels.get(product.isPriceList ? 'PRODUCT_DETAILS.starting_from' : 'PRODUCT_DETAILS.at', {
            ...names,
            price: this.money.format(price),
          });
    const message = `${PRODUCT_DETAILS.check_out_this_product}\n${offer}\n`;
    const cover = product.coverPic?.url;
    await this.links.socialShare(
      message,
      this.labels.get('PRODUCT_DETAILS.check_this_out', { store: storeName }),
      cover === placeholderUrl ? undefined : cover,
      product.dynamicLink,
      'all',
    );
  }

  private async shareProductCatalogue({ images = [] }: Product): Promise<void> {
    const imageUrls = images.map(({ url }) => url).filter(url => url);
    if (imageUrls.length)
      await this.links.socialShare(undefined, undefined, imageUrls, undefined, 'whatsapp');
    else await this.dialogs.presentToast(this.labels.labels.PRODUCT_DETAILS.no_images_to_share);
  }

  private async shareProductDescription({ prodDesc }: Product): Promise<void> {
    const text = prodDesc.split(LINE_BREAK).map(plainText).join('\n');
    await this.links.socialShare(`${text.trim()}\n`, undefined, undefined, undefined, 'all');
  }
}
