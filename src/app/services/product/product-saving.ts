import { inject, Service } from '@angular/core';
import { fieldOp } from '#domain/cloud/values';
import { isPendingUpload, type PickedImage } from '#domain/product/picked-image';
import { placeholderImage } from '#domain/product/image';
import type { Product } from '#domain/product/product';
import { Documents } from '#app/platform/cloud/documents';
import { Files } from '#app/platform/cloud/files';

/** The document path and upload folder of a product or product option. */
interface ProductLocation {
  documentPath: string;
  folder: string;
  kind: 'products' | 'productOptions';
  ids: { productId: string; optionId?: string };
}

export const productLocation = (productId: string): ProductLocation => ({
  documentPath: `products/${productId}`,
  folder: `products/${productId}`,
  kind: 'products',
  ids: { productId },
});

export const optionLocation = (productId: string, optionId: string): ProductLocation => ({
  documentPath: `products/${productId}/options/${optionId}`,
  folder: `productOptions/${productId}/options/${optionId}`,
  kind: 'productOptions',
  ids: { productId, optionId },
});

export interface ProductEdit {
  product: Product;
  newImages: readonly PickedImage[];
  /** A data URL, or empty to keep the current barcode. */
  barcode: string;
  /** True if stored images were removed. */
  replacesImages: boolean;
}

/** Saves a product or option from the editor. The server allows this only for staff who manage the product. */
@Service()
export class ProductSaving {
  private readonly documents = inject(Documents);
  private readonly files = inject(Files);

  /** Writes the document first: the server accepts uploads only for existing products. */
  async add(product: Product, newImages: readonly PickedImage[], barcode: string): Promise<void> {
    const location = productLocation(this.documents.newId());
    await this.documents.set(location.documentPath, {
      ...withoutPickedImages(product),
      ...(!newImages.length && { coverPic: placeholderImage }),
    });
    const urlFields = await this.uploadDetailImages(location, product, barcode);
    if (Object.keys(urlFields).length) await this.documents.update(location.documentPath, urlFields);
    await this.uploadProductImages(location, newImages);
  }

  async edit(
    location: ProductLocation,
    { product, newImages, barcode, replacesImages }: ProductEdit,
  ): Promise<void> {
    const urlFields = await this.uploadDetailImages(location, product, barcode);
    // Omit `sortedAt`: the list may have been reordered while the editor was open.
    const { images = [], sortedAt: _, ...fields } = product;
    await this.documents.update(location.documentPath, {
      ...fields,
      ...urlFields,
      // Keep the old cover until the new one is uploaded.
      ...(newImages.some(({ cover }) => cover) && { coverPic: undefined }),
      ...(!images.length && !newImages.length && { coverPic: placeholderImage }),
      ...(replacesImages && { images }),
    });
    await this.uploadProductImages(location, newImages);
  }

  /** The server adds each upload, with its resized copies, to the product's `images`. */
  private async uploadProductImages(
    { documentPath, folder, kind, ids }: ProductLocation,
    images: readonly PickedImage[],
  ): Promise<void> {
    for (const { base64Img, size, cover } of images) {
      const image = { url: '', size, uploadedAt: fieldOp.now, ...ids };
      const imageId = await this.documents.add(`media/images/${kind}`, image);
      const url = await this.files.upload(`${folder}/images/${imageId}.png`, base64Img);
      if (cover) await this.documents.update(documentPath, { coverPic: { imageId, url } });
    }
  }

  /** Uploads the color and barcode images. Returns the affected fields with the new URLs. */
  private async uploadDetailImages(
    { folder }: ProductLocation,
    { color, priceList = [] }: Product,
    barcode: string,
  ): Promise<Partial<Product>> {
    const upload = (subfolder: string, dataUrl: string) =>
      this.files.upload(`${folder}/${subfolder}/${Date.now()}.png`, dataUrl);
    const fields: Partial<Product> = {};
    if (barcode) fields.barcode = await upload('barcode', barcode);
    if (isPendingUpload(color?.image))
      fields.color = { ...color, image: await upload('color', color!.image!) };
    if (priceList.some(entry => isPendingUpload(entry.barcode))) {
      const entries = [];
      for (const entry of priceList)
        entries.push(
          isPendingUpload(entry.barcode)
            ? { ...entry, barcode: await upload('barcode', entry.barcode!) }
            : entry,
        );
      fields.priceList = entries;
    }
    return fields;
  }
}

const withoutPickedImages = (product: Product): Product => ({
  ...product,
  barcode: '',
  ...(isPendingUpload(product.color?.image) && { color: { ...product.color, image: '' } }),
  ...(product.priceList && {
    priceList: product.priceList.map(entry =>
      isPendingUpload(entry.barcode) ? { ...entry, barcode: '' } : entry,
    ),
  }),
});
