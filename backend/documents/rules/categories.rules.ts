/*
 * Builds the rules of categories, subcategories and brands from one function, which takes the page
 * that allows writing and the forms of the extra fields. Subcategories then replace the open view
 * by two: callers who may open the product editor see all, others the offered ones.
 */
import type { Brand } from '#domain/brand/brand';
import type { Category, Subcategory } from '#domain/category/category';
import { mayUse, type Caller } from '../caller.ts';
import type { Created, Updated } from '../change.ts';
import { changesFit, type Forms } from './fields.ts';
import { flag, listOf, moment, record, richText, text } from './forms.ts';
import { pictureAmong } from './pictures.ts';
import { opensProductEditor } from './products.rules.ts';
import { everybody, namesIds, type Rules } from './rules.ts';

type Part = Category | Subcategory | Brand;

/** Parts of the catalogue are seen by all, and kept by whoever has their page. Pictures come by upload. */
function partsOfTheCatalogue<T extends Part>(page: string, forms: Forms<T & { id: string }>) {
  const save = (caller: Caller, change: Created<T> | Updated<T>) => {
    const { before, after } = change;
    // Has to come before the forms are checked, because it replaces what the caller sent by what
    // `pictureAmong` makes of it and the stored picture. On creation there is no stored one, and
    // undefined is handed over.
    for (const name of ['image', 'banner'] as const)
      if (after[name]) after[name] = pictureAmong([before?.[name] as Brand['image']], after[name]);
    return (
      mayUse(caller, page) &&
      changesFit(change as Created<T & { id: string }>, {
        name: text,
        status: flag,
        description: richText,
        image: record,
        banner: record,
        sortedAt: moment,
        ...forms,
      })
    );
  };
  return {
    view: everybody,
    create: save,
    update: save,
    delete: caller => mayUse(caller, page),
  } satisfies Rules<T>;
}

/** categories/{id} */
export const categoriesRules = partsOfTheCatalogue<Category>('admin-categories', {
  regionId: listOf(text),
  isSubcategories: flag,
  id: text, // editors write their whole row
});

/** categories/{id}/subcategories/{subcategoryId}: the side menu asks for all of them. */
export const subcategoriesRules = {
  ...partsOfTheCatalogue<Subcategory>('admin-categories', {}),
  // Stands after the spread, or the view for everybody would win.
  view: caller => (opensProductEditor(caller) ? 'all' : 'offered'),
  // A list for others gets the filter status == true added. A query that names ids goes without
  // it, as does the view 'all'.
  scope: (view, query) => (view === 'all' || namesIds(query) ? [] : [['status', '==', true]]),
} satisfies Rules<Subcategory, 'all' | 'offered'>;

/** brands/{id} */
export const brandsRules = partsOfTheCatalogue<Brand>('all-brands', { regionId: listOf(text) });
