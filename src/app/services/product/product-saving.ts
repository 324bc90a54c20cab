import { inject, Service } from '@angular/core';
import { fieldOp } from '#domain/cloud/values';
import { isPicked, type PickedImage } from '#domain/product/picked-image';
import { placeholderImage } from '#domain/product/image';
import type { Product } from '#domain/product/product';
import { Documents } from '#app/platform/cloud/documents';
import { Files } from '#app/platform/cloud/files';

/** Where a product, or one of its options, has its record and its pictures. */
interface Place {
  record: string;
  folder: string;
  kind: 'products' | 'productOptions';
  ids: { productId: string; optionId?: string };
}

export const productLocation = (productId: string): Place => ({
  record: `products/${productId}`,
  folder: `products/${productId}`,
  kind: 'products',
  ids: { productId },
});

export const optionLocation = (productId: string, optionId: string): Place => ({
  record: `products/${productId}/options/${optionId}`,
  folder: `productOptions/${productId}/options/${optionId}`,
  kind: 'productOptions',
  ids: { productId, optionId },
});

export interface Edit {
  product: Product;
  newImages: readonly PickedImage[];
  /** A data URL; empty when it stays. */
  barcode: string;
  /** Some of the stored pictures were taken out. */
  replacesImages: boolean;
}

/** Saves what the editor has made of a product or an option. Nobody but the product's own people may. */
@Service()
export class ProductSaving {
  private readonly documents = inject(Documents);
  private readonly files = inject(Files);

  /** The record comes first: the shop takes pictures only of what it knows. */
  async add(product: Product, newImages: readonly PickedImage[], barcode: string): Promise<void> {
    const place = productLocation(this.documents.newId());
    await this.documents.set(place.record, {
      ...withoutPickedPictures(product),
      ...(!newImages.length && { coverPic: placeholderImage }),
    });
    const addresses = await this.uploadDetails(place, product, barcode);
    if (Object.keys(addresses).length) await this.documents.update(place.record, addresses);
    await this.uploadProductImages(place, newImages);
  }

  async edit(place: Place, { product, newImages, barcode, replacesImages }: Edit): Promise<void> {
    const addresses = await this.uploadDetails(place, product, barcode);
    // Its place in the lists is changed there, perhaps while the editor was open.
    const { images = [], sortedAt: _, ...fields } = product;
    await this.documents.update(place.record, {
      ...fields,
      ...addresses,
      // The old cover stays until the new one is there.
      ...(newImages.some(({ cover }) => cover) && { coverPic: undefined }),
      ...(!images.length && !newImages.length && { coverPic: placeholderImage }),
      ...(replacesImages && { images }),
    });
    await this.uploadProductImages(place, newImages);
  }

  /** The shop adds each to the product's `images`, with its smaller copies. */
  private async uploadProductImages(
    { record, folder, kind, ids }: Place,
    images: readonly PickedImage[],
  ): Promise<void> {
    for (const { base64Img, size, cover } of images) {
      const image = { url: '', size, uploadedAt: fieldOp.now, ...ids };
      const imageId = await this.documents.add(`media/images/${kind}`, image);
      const url = await this.files.upload(`${folder}/images/${imageId}.png`, base64Img);
      if (cover) await this.documents.update(record, { coverPic: { imageId, url } });
    }
  }

  /** Pictures of the colour and of barcodes: the fields that hold them, with their addresses. */
  private async uploadDetails(
    { folder }: Place,
    { color, priceList = [] }: Product,
    barcode: string,
  ): Promise<Partial<Product>> {
    const upload = (place: string, dataUrl: string) =>
      this.files.upload(`${folder}/${place}/${Date.now()}.png`, dataUrl);
    const fields: Partial<Product> = {};
    if (barcode) fields.barcode = await upload('barcode', barcode);
    if (isPicked(color?.image)) fields.color = { ...color, image: await upload('color', color!.image!) };
    if (priceList.some(entry => isPicked(entry.barcode))) {
      const entries = [];
      for (const entry of priceList)
        entries.push(
          isPicked(entry.barcode) ? { ...entry, barcode: await upload('barcode', entry.barcode!) } : entry,
        );
      fields.priceList = entries;
    }
    return fields;
  }
}

const withoutPickedPictures = (product: Product): Product => ({
  ...product,
  barcode: '',
  ...(isPicked(product.color?.image) && { color: { ...product.color, image: '' } }),
  ...(product.priceList && {
    priceList: product.priceList.map(entry => (isPicked(entry.barcode) ? { ...entry, barcode: '' } : entry)),
  }),
});
