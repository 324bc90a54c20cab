import { expect, it } from 'vitest';
import { countHiddenCategories } from './hidden-categories.ts';

it('counts the visible categories without one of the regions', () => {
  const categories = [
    { status: true, regionId: ['city', 'east'] },
    { status: true, regionId: ['city'] },
    { status: true, regionId: ['deleted'] },
    { status: false, regionId: [] },
  ];
  expect([['city', 'east'], ['east'], []].map(ids => countHiddenCategories(categories, ids))).toEqual([
    1, 2, 3,
  ]);
});
