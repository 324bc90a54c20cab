import type { Brand } from '#domain/brand/brand';
import type { Category, Subcategory } from '#domain/category/category';
import { hasPermission, type Caller } from '#backend/engine/access/caller';
import type { Created, Updated } from '#backend/engine/store/change';
import { changesAreValid, type FieldValidators } from '#backend/engine/access/field-rules';
import { isBoolean, listOf, isDate, isObject, isRichText, isText } from '#backend/engine/access/validators';
import { resolveImage } from './resolve-image.ts';
import { canOpenProductEditor } from './products.rules.ts';
import { publicView, filtersById, type Rules } from '#backend/engine/access/rules';

type Part = Category | Subcategory | Brand;

/** Parts of the catalogue are seen by all, and kept by whoever has their page. Pictures come by upload. */
function partsOfTheCatalogue<T extends Part>(page: string, forms: FieldValidators<T & { id: string }>) {
  const save = (caller: Caller, change: Created<T> | Updated<T>) => {
    const { before, after } = change;
    for (const name of ['image', 'banner'] as const)
      if (after[name]) after[name] = resolveImage([before?.[name] as Brand['image']], after[name]);
    return (
      hasPermission(caller, page) &&
      changesAreValid(change as Created<T & { id: string }>, {
        name: isText,
        status: isBoolean,
        description: isRichText,
        image: isObject,
        banner: isObject,
        sortedAt: isDate,
        ...forms,
      })
    );
  };
  return {
    view: publicView,
    create: save,
    update: save,
    delete: caller => hasPermission(caller, page),
  } satisfies Rules<T>;
}

/** categories/{id} */
export const categoriesRules = partsOfTheCatalogue<Category>('admin-categories', {
  regionId: listOf(isText),
  isSubcategories: isBoolean,
  id: isText, // editors write their whole row
});

/** categories/{id}/subcategories/{subcategoryId}: the side menu asks for all of them. */
export const subcategoriesRules = {
  ...partsOfTheCatalogue<Subcategory>('admin-categories', {}),
  view: caller => (canOpenProductEditor(caller) ? 'all' : 'offered'),
  scope: (view, query) => (view === 'all' || filtersById(query) ? [] : [['status', '==', true]]),
} satisfies Rules<Subcategory, 'all' | 'offered'>;

/** brands/{id} */
export const brandsRules = partsOfTheCatalogue<Brand>('all-brands', { regionId: listOf(isText) });
