import { maxLength, required, type SchemaPathTree } from '@angular/forms/signals';
import type { Brand } from '#domain/brand/brand';
import type { Category, PickedCategoryImage } from '#domain/category/category';
import type { FieldOp } from '#domain/cloud/values';
import { placeholderUrl, type StoredImage } from '#domain/product/image';
import { calculateImageSize, isPendingUpload } from '#domain/product/picked-image';
import { MAX_RICH_TEXT_LENGTH, MAX_TEXT_LENGTH } from '#domain/text/text-limits';

/** The form of a category, subcategory or brand. */
export type GroupForm = Omit<Brand, 'sortedAt'>;

/** The fields to save. Two people can edit the regions at the same time. */
export type GroupChanges = Partial<Omit<GroupForm, 'regionId'>> & {
  regionId?: GroupForm['regionId'] | FieldOp;
};

export const groupDefaults: GroupForm = {
  status: true,
  name: '',
  description: '',
  image: {},
  banner: {},
  regionId: [],
};

/** `missingName` is the label of the message for an empty name. */
export function groupRules({ name, description }: SchemaPathTree<GroupForm>, missingName: string): void {
  required(name, { message: missingName });
  maxLength(name, MAX_TEXT_LENGTH);
  maxLength(description, MAX_RICH_TEXT_LENGTH);
}

/** Fills in every field, so that a save does not write an empty image over one that was uploaded meanwhile. */
export function toGroupForm(record: Partial<Category> = {}): GroupForm {
  const { image, banner } = record;
  return {
    ...groupDefaults,
    ...record,
    image: image?.url && image.url !== placeholderUrl ? image : {},
    banner: [banner].flat()[0] ?? {},
  };
}

/** Separates newly picked images, which are uploaded, from the fields that are written to the record. */
export function splitUploads<Form extends GroupChanges>(form: Form) {
  const images = toUploads(form.image);
  const banners = toUploads(form.banner);
  const fields = {
    ...form,
    image: images.length ? undefined : form.image,
    banner: banners.length ? undefined : form.banner,
  };
  return { fields, images, banners };
}

const toUploads = ({ url = '' }: Partial<StoredImage> = {}): PickedCategoryImage[] =>
  isPendingUpload(url) ? [{ imgData: url, imgSize: calculateImageSize(url) }] : [];
