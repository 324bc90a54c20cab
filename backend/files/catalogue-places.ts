import { change } from '#domain/cloud/values';
import type { MediaImage } from '#domain/media/media-image';
import type { Product } from '#domain/product/product';
import { mayUse, type Caller } from '../documents/caller.ts';
import { mayChange } from '../documents/rules/products.rules.ts';
import type { Store } from '../documents/store.ts';
import type { Transaction } from '../documents/transaction.ts';
import { uploadTo, type KeptPicture, type UploadPlace } from './upload-place.ts';

/** The path of a record, by the ids in the path of its picture. */
type RecordOf = (ids: readonly string[]) => string;

/** Files are called after their record in media/images, which thereby learns where its picture is. */
async function noteAddress(kind: string, fileName: string, { url }: KeptPicture, tx: Transaction) {
  const imageId = fileName.replace(/\.\w+$/, '');
  const path = `media/images/${kind}/${imageId}`;
  await tx.merge(path, { url });
  return { imageId, size: (await tx.read<MediaImage>(path))!.size };
}

function placesOfProduct(folder: string, recordOf: RecordOf, kind: string): UploadPlace[] {
  const may = async (caller: Caller, ids: readonly string[], store: Store) => {
    const product = await store.read<Product>(recordOf(ids));
    return product !== undefined && mayChange(caller, product);
  };
  return [
    uploadTo(`${folder}/images/{name}`, {
      may,
      follow: async (picture, ids, tx) => {
        const { imageId } = await noteAddress(kind, ids.at(-1)!, picture, tx);
        await tx.update(recordOf(ids), { images: change.adding({ imageId, ...picture }) });
      },
    }),
    // The app writes their addresses into the record itself.
    uploadTo(`${folder}/barcode/{name}`, { may }),
    uploadTo(`${folder}/color/{name}`, { may }),
  ];
}

/** A picture with a field of its own in the record. */
const placeOfField = (pattern: string, page: string, recordOf: RecordOf, field: 'image' | 'banner') =>
  uploadTo(pattern, {
    may: caller => mayUse(caller, page),
    follow: (picture, ids, tx) => tx.update(recordOf(ids), { [field]: picture }),
  });

const category: RecordOf = ([id]) => `categories/${id}`;
const subcategory: RecordOf = ([id, subcategoryId]) => `categories/${id}/subcategories/${subcategoryId}`;
const brand: RecordOf = ([id]) => `brands/${id}`;

export const cataloguePlaces: readonly UploadPlace[] = [
  ...placesOfProduct('products/{id}', ([id]) => `products/${id}`, 'products'),
  ...placesOfProduct(
    'productOptions/{id}/options/{optionId}',
    ([id, optionId]) => `products/${id}/options/${optionId}`,
    'productOptions',
  ),
  uploadTo('categories/{id}/image/{name}', {
    may: caller => mayUse(caller, 'admin-categories'),
    follow: async (picture, ids, tx) => {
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
