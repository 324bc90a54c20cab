import { inject, Service } from '@angular/core';
import type { ProductPath } from '#domain/cart/product-path';
import { fieldOp } from '#domain/cloud/values';
import { isPendingUpload, type PickedImage } from '#domain/product/picked-image';
import { placeholderImage, type StoredImage } from '#domain/product/image';
import type { ProductChanges } from '#domain/product/product-changes';
import { Documents } from '#app/platform/cloud/documents';
import { Files } from '#app/platform/cloud/files';

/** The document path and upload folder of a product or product option. */
interface ProductLocation {
  documentPath: ProductPath;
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
  product: ProductChanges;
  newImages: readonly PickedImage[];
  /** A data URL, or empty to keep the current barcode. */
  barcode: string;
  /** True if the product's `images` replace the stored list, because images were removed. */
  replacesImages: boolean;
}

/**
 * Saves a product or option from the editor. The server allows this only for staff who manage the product.
 * A save takes several requests; repeating it after a failure continues where it stopped.
 */
@Service()
export class ProductSaving {
  private readonly documents = inject(Documents);
  private readonly files = inject(Files);

  /** Writes the document first: the server accepts uploads only for existing products. */
  async add(location: ProductLocation, edit: ProductEdit): Promise<void> {
    if (!(await this.documents.read(location.documentPath)))
      await this.documents.set(location.documentPath, {
        ...withoutPickedImages(edit.product),
        images: [],
        coverPic: placeholderImage,
      });
    await this.edit(location, edit);
  }

  async edit(location: ProductLocation, edit: ProductEdit): Promise<void> {
    const { product, newImages, barcode, replacesImages } = edit;
    const urlFields = await this.uploadDetailImages(location, product, barcode);
    // Omit `sortedAt`: the list may have been reordered while the editor was open.
    const { images, sortedAt: _, ...fields } = product;
    await this.documents.update(location.documentPath, {
      ...fields,
      ...urlFields,
      // Keep the old cover until the new one is uploaded.
      ...(newImages.some(({ cover }) => cover) && { coverPic: undefined }),
      ...(images?.length === 0 && !newImages.length && { coverPic: placeholderImage }),
      // An image that is still to be uploaded has only its id.
      ...(replacesImages && { images: images as readonly StoredImage[] }),
    });
    if (newImages.length) await this.uploadProductImages(location, newImages);
  }

  /** The server adds each upload, with its resized copies, to the product's `images`. */
  private async uploadProductImages(
    location: ProductLocation,
    images: readonly PickedImage[],
  ): Promise<void> {
    const { documentPath, folder, kind, ids } = location;
    const stored = (await this.documents.read(documentPath))?.images ?? [];
    for (const { imageId = this.documents.newId(), base64Img, size, cover } of images) {
      let url = stored.find(image => image.imageId === imageId)?.url;
      if (!url) {
        await this.documents.set(`media/images/${kind}/${imageId}`, {
          url: '',
          size,
          uploadedAt: fieldOp.now,
          ...ids,
        });
        url = await this.files.upload(`${folder}/images/${imageId}.png`, base64Img);
      }
      if (cover) await this.documents.update(documentPath, { coverPic: { imageId, url } });
    }
  }

  /** Uploads the color and barcode images. Returns the affected fields with the new URLs. */
  private async uploadDetailImages(
    { folder }: ProductLocation,
    { color, priceList = [] }: ProductChanges,
    barcode: string,
  ): Promise<Pick<ProductChanges, 'barcode' | 'color' | 'priceList'>> {
    const upload = (subfolder: string, dataUrl: string) =>
      this.files.upload(`${folder}/${subfolder}/${Date.now()}.png`, dataUrl);
    const fields: ProductChanges = {};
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

const withoutPickedImages = (product: ProductChanges): ProductChanges => ({
  ...product,
  barcode: '',
  ...(isPendingUpload(product.color?.image) && { color: { ...product.color, image: '' } }),
  ...(product.priceList && {
    priceList: product.priceList.map(entry =>
      isPendingUpload(entry.barcode) ? { ...entry, barcode: '' } : entry,
    ),
  }),
});
