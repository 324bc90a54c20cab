import type { Brand } from '#domain/brand/brand';
import type { Category, Subcategory } from '#domain/category/category';
import type { ManagerPermission } from '#domain/user/manager-permissions';
import { hasPermission, type Caller } from '#backend/engine/access/caller';
import type { Created, Updated } from '#backend/engine/store/change';
import { changesAreValid, type FieldValidators } from '#backend/engine/access/field-rules';
import { isBoolean, listOf, isDate, isObject, isRichText, isText } from '#backend/engine/access/validators';
import { resolveImage } from './resolve-image.ts';
import { canOpenProductEditor } from './products.rules.ts';
import { publicView, filtersById, type Rules } from '#backend/engine/access/rules';

type CatalogGroup = Category | Subcategory | Brand;

/** Categories and brands are public, and editable with the permission. New images arrive only by upload. */
function catalogGroupRules<T extends CatalogGroup>(
  permission: ManagerPermission,
  validators: FieldValidators<T & { id: string }>,
) {
  const validateSave = (caller: Caller, change: Created<T> | Updated<T>) => {
    const { before, after } = change;
    for (const name of ['image', 'banner'] as const)
      if (after[name]) after[name] = resolveImage([before?.[name] as Brand['image']], after[name]);
    return (
      hasPermission(caller, permission) &&
      changesAreValid(change as Created<T & { id: string }>, {
        name: isText,
        status: isBoolean,
        description: isRichText,
        image: isObject,
        banner: isObject,
        sortedAt: isDate,
        ...validators,
      })
    );
  };
  return {
    view: publicView,
    create: validateSave,
    update: validateSave,
    delete: caller => hasPermission(caller, permission),
  } satisfies Rules<T>;
}

const isRegionList = listOf(isText, 1000);

/** categories/{id} */
export const categoriesRules = catalogGroupRules<Category>('admin-categories', {
  regionId: isRegionList,
  isSubcategories: isBoolean,
  id: isText, // the editor sends the whole row back, including its id
});

const subcategoryRules = catalogGroupRules<Subcategory>('admin-categories', {});

/** categories/{id}/subcategories/{subcategoryId}: the side menu lists them all, so `scope` hides inactive ones. */
export const subcategoriesRules = {
  ...subcategoryRules,
  // Another user may have deleted the category while this one was in the editor.
  create: async (caller, change, tx) =>
    subcategoryRules.create(caller, change) && !!(await tx.read(`categories/${change.ids[0]}`)),
  view: caller => (canOpenProductEditor(caller) ? 'all' : 'active'),
  scope: (view, query) => (view === 'all' || filtersById(query) ? [] : [['status', '==', true]]),
} satisfies Rules<Subcategory, 'all' | 'active'>;

/** brands/{id} */
export const brandsRules = catalogGroupRules<Brand>('all-brands', { regionId: isRegionList });
