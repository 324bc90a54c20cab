import type { ProductPath } from '#domain/cart/product-path';
import { fieldOp } from '#domain/cloud/values';
import type { AnyPath } from '#domain/cloud/document-types';
import type { ManagerPermission } from '#domain/user/manager-permissions';
import { hasPermission, type Caller } from '#backend/engine/access/caller';
import { canEditProduct } from './products.rules.ts';
import type { DocumentStore } from '#backend/engine/store/store';
import type { Transaction } from '#backend/engine/store/transaction';
import { uploadRule, type ImageUrls, type UploadRule } from '#backend/services/storage/upload-rule';

/** Builds a document path from the ids in an upload path. */
type DocumentPathBuilder<Path = string> = (ids: readonly string[]) => Path;

/** Saves the image URL in its media/images document. The file name, without extension, is that document's id. */
async function saveImageUrl(
  kind: 'products' | 'productOptions' | 'categories',
  fileName: string,
  { url }: ImageUrls,
  tx: Transaction,
) {
  const imageId = fileName.replace(/\.\w+$/, '');
  const path = `media/images/${kind}/${imageId}` as const;
  await tx.merge(path, { url });
  return { imageId, size: (await tx.read(path))!.size };
}

function productUploadRules(
  folder: string,
  documentPath: DocumentPathBuilder<ProductPath>,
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
        // A client that did not receive the response uploads the image again.
        const product = await tx.read(documentPath(ids));
        if (product?.images?.some(stored => stored.imageId === imageId)) return;
        await tx.update(documentPath(ids), { images: fieldOp.arrayUnion({ imageId, ...image }) });
      },
    }),
    // The app writes the URLs of these images to the product itself.
    uploadRule(`${folder}/barcode/{name}`, { allow }),
    uploadRule(`${folder}/color/{name}`, { allow }),
  ];
}

/** Upload rule for an image that is stored in one field of a document. */
const imageFieldUploadRule = (
  pattern: string,
  permission: ManagerPermission,
  documentPath: DocumentPathBuilder,
  field: 'image' | 'banner',
) =>
  uploadRule(pattern, {
    allow: caller => hasPermission(caller, permission),
    onUploaded: (image, ids, tx) => tx.update(documentPath(ids) as AnyPath, { [field]: image }),
  });

const categoryPath: DocumentPathBuilder = ([id]) => `categories/${id}`;
const subcategoryPath: DocumentPathBuilder = ([id, subcategoryId]) =>
  `categories/${id}/subcategories/${subcategoryId}`;
const brandPath: DocumentPathBuilder = ([id]) => `brands/${id}`;

export const catalogUploadRules: readonly UploadRule[] = [
  ...productUploadRules('products/{id}', ([id]) => `products/${id}`, 'products'),
  ...productUploadRules(
    'productOptions/{id}/options/{optionId}',
    ([id, optionId]) => `products/${id}/options/${optionId}`,
    'productOptions',
  ),
  uploadRule('categories/{id}/image/{name}', {
    allow: caller => hasPermission(caller, 'admin-categories'),
    onUploaded: async (image, ids, tx) => {
      const { size } = await saveImageUrl('categories', ids[1]!, image, tx);
      await tx.update(categoryPath(ids) as AnyPath, { image: { ...image, size } });
    },
  }),
  imageFieldUploadRule('categoriesBanner/{id}/image/{name}', 'admin-categories', categoryPath, 'banner'),
  imageFieldUploadRule(
    'subcategories/{id}/image/{part}/{name}',
    'admin-categories',
    subcategoryPath,
    'image',
  ),
  imageFieldUploadRule(
    'subCategoriesBanner/{id}/banner/{part}/{name}',
    'admin-categories',
    subcategoryPath,
    'banner',
  ),
  imageFieldUploadRule('brands/{id}/image/{name}', 'all-brands', brandPath, 'image'),
  imageFieldUploadRule('brandsBanner/{id}/image/{name}', 'all-brands', brandPath, 'banner'),
];
