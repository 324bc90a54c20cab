import { fieldOp } from '#domain/cloud/values';
import type { MediaImage } from '#domain/media/media-image';
import type { Product } from '#domain/product/product';
import { hasPermission, type Caller } from '#backend/engine/access/caller';
import { canEditProduct } from './products.rules.ts';
import type { DocumentStore } from '#backend/engine/store/store';
import type { Transaction } from '#backend/engine/store/transaction';
import { uploadRule, type ImageUrls, type UploadRule } from '#backend/services/storage/upload-rule';

/** The path of a record, by the ids in the path of its picture. */
type RecordOf = (ids: readonly string[]) => string;

/** Files are called after their record in media/images, which thereby learns where its picture is. */
async function noteAddress(kind: string, fileName: string, { url }: ImageUrls, tx: Transaction) {
  const imageId = fileName.replace(/\.\w+$/, '');
  const path = `media/images/${kind}/${imageId}`;
  await tx.merge(path, { url });
  return { imageId, size: (await tx.read<MediaImage>(path))!.size };
}

function placesOfProduct(folder: string, recordOf: RecordOf, kind: string): UploadRule[] {
  const may = async (caller: Caller, ids: readonly string[], store: DocumentStore) => {
    const product = await store.read<Product>(recordOf(ids));
    return product !== undefined && canEditProduct(caller, product);
  };
  return [
    uploadRule(`${folder}/images/{name}`, {
      allow: may,
      onUploaded: async (picture, ids, tx) => {
        const { imageId } = await noteAddress(kind, ids.at(-1)!, picture, tx);
        await tx.update(recordOf(ids), { images: fieldOp.arrayUnion({ imageId, ...picture }) });
      },
    }),
    // The app writes their addresses into the record itself.
    uploadRule(`${folder}/barcode/{name}`, { allow: may }),
    uploadRule(`${folder}/color/{name}`, { allow: may }),
  ];
}

/** A picture with a field of its own in the record. */
const placeOfField = (pattern: string, page: string, recordOf: RecordOf, field: 'image' | 'banner') =>
  uploadRule(pattern, {
    allow: caller => hasPermission(caller, page),
    onUploaded: (picture, ids, tx) => tx.update(recordOf(ids), { [field]: picture }),
  });

const category: RecordOf = ([id]) => `categories/${id}`;
const subcategory: RecordOf = ([id, subcategoryId]) => `categories/${id}/subcategories/${subcategoryId}`;
const brand: RecordOf = ([id]) => `brands/${id}`;

export const catalogUploadRules: readonly UploadRule[] = [
  ...placesOfProduct('products/{id}', ([id]) => `products/${id}`, 'products'),
  ...placesOfProduct(
    'productOptions/{id}/options/{optionId}',
    ([id, optionId]) => `products/${id}/options/${optionId}`,
    'productOptions',
  ),
  uploadRule('categories/{id}/image/{name}', {
    allow: caller => hasPermission(caller, 'admin-categories'),
    onUploaded: async (picture, ids, tx) => {
      const { size } = await noteAddress('categories', ids[1]!, picture, tx);
      await tx.update(category(ids), { image: { ...picture, size } });
    },
  }),
  placeOfField('categoriesBanner/{id}/image/{name}', 'admin-categories', category, 'banner'),
  placeOfField('subcategories/{id}/image/{part}/{name}', 'admin-categories', subcategory, 'image'),
  placeOfField('subCategoriesBanner/{id}/banner/{part}/{name}', 'admin-categories', subcategory, 'banner'),
  placeOfField('brands/{id}/image/{name}', 'all-brands', brand, 'image'),
  placeOfField('brandsBanner/{id}/image/{name}', 'all-brands', brand, 'banner'),
];
