import type { Category } from '../category/category.ts';

/** Counts the visible categories that nobody in these regions sees, because none of them is selected for the category. */
export const countHiddenCategories = (
  categories: readonly Pick<Category, 'status' | 'regionId'>[],
  regionIds: readonly string[],
): number =>
  categories.filter(({ status, regionId }) => status && !regionId.some(id => regionIds.includes(id))).length;
