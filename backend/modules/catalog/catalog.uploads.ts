import type { ProductPath } from '#domain/cart/product-path';
import { fieldOp } from '#domain/cloud/values';
import type { ManagerPermission } from '#domain/user/manager-permissions';
import { hasPermission, type Caller } from '#backend/engine/access/caller';
import { addImage, toImageId } from './merge-images.ts';
import { canEditProduct } from './products.rules.ts';
import type { DocumentStore } from '#backend/engine/store/store';
import type { Transaction } from '#backend/engine/store/transaction';
import { uploadRule, type ImageUrls, type UploadRule } from '#backend/services/storage/upload-rule';

/** Saves the image URL in its media/images document. */
async function saveImageUrl(
  kind: 'products' | 'productOptions' | 'categories',
  fileName: string,
  { url }: ImageUrls,
  tx: Transaction,
) {
  const imageId = toImageId(fileName);
  const path = `media/images/${kind}/${imageId}` as const;
  await tx.merge(path, { url });
  return { imageId, size: (await tx.read(path))!.size };
}

function productUploadRules(
  folder: string,
  /** Builds the document's path from the ids in an upload path. */
  documentPath: (ids: readonly string[]) => ProductPath,
  kind: 'products' | 'productOptions',
): UploadRule[] {
  const allow = async (caller: Caller, ids: readonly string[], store: DocumentStore) => {
    const product = await store.read(documentPath(ids));
    return product !== undefined && canEditProduct(caller, product);
  };
  return [
    uploadRule(`${folder}/images/{name}`, {
      allow,
      onUploaded: async (image, ids, tx) => {
        const { imageId } = await saveImageUrl(kind, ids.at(-1)!, image, tx);
        await addImage(documentPath(ids), { imageId, ...image }, tx);
      },
    }),
    // The app writes the URLs of these images to the product itself.
    ...['barcode', 'color'].map(kind =>
      uploadRule(`${folder}/${kind}/{name}`, {
        allow,
        onUploaded: ({ url }, ids, tx) =>
          tx.merge(`productFiles/${ids.at(-2)!}`, { urls: fieldOp.arrayUnion(url) }),
      }),
    ),
  ];
}

/** Upload rule for the image of a category or brand. `store` writes its URLs to the record. */
const groupImageUploadRule = (
  pattern: string,
  permission: ManagerPermission,
  store: NonNullable<UploadRule['onUploaded']>,
) => uploadRule(pattern, { allow: caller => hasPermission(caller, permission), onUploaded: store });

export const catalogUploadRules: readonly UploadRule[] = [
  ...productUploadRules('products/{id}', ([id]) => `products/${id}`, 'products'),
  ...productUploadRules(
    'productOptions/{id}/options/{optionId}',
    ([id, optionId]) => `products/${id}/options/${optionId}`,
    'productOptions',
  ),
  groupImageUploadRule('categories/{id}/image/{name}', 'admin-categories', async (image, [id, name], tx) => {
    const { size } = await saveImageUrl('categories', name!, image, tx);
    await tx.update(`categories/${id!}`, { image: { ...image, size } });
  }),
  groupImageUploadRule('categoriesBanner/{id}/image/{name}', 'admin-categories', (banner, [id], tx) =>
    tx.update(`categories/${id!}`, { banner }),
  ),
  groupImageUploadRule(
    'subcategories/{id}/image/{part}/{name}',
    'admin-categories',
    (image, [id, subcategoryId], tx) =>
      tx.update(`categories/${id!}/subcategories/${subcategoryId!}`, { image }),
  ),
  groupImageUploadRule(
    'subCategoriesBanner/{id}/banner/{part}/{name}',
    'admin-categories',
    (banner, [id, subcategoryId], tx) =>
      tx.update(`categories/${id!}/subcategories/${subcategoryId!}`, { banner }),
  ),
  groupImageUploadRule('brands/{id}/image/{name}', 'all-brands', (image, [id], tx) =>
    tx.update(`brands/${id!}`, { image }),
  ),
  groupImageUploadRule('brandsBanner/{id}/image/{name}', 'all-brands', (banner, [id], tx) =>
    tx.update(`brands/${id!}`, { banner }),
  ),
];
