import { TestBed } from '@angular/core/testing';
import { Connectivity } from '#app/platform/cloud/connectivity';
import { Dialogs } from '#app/services/dialogs/dialogs';
import { Categories } from '#app/services/product/categories';
import { openScreen } from '#app/pages/testing/open-screen';
import { CatalogTreeComponent } from './catalog-tree.component.ts';

it('says that there is no connection instead of waiting for the categories', async () => {
  const getAllCategoriesForSideMenu = async () => [{ id: 'fruit', name: 'Fruit' }];
  const { page, press } = await openScreen(CatalogTreeComponent, {
    inputs: { entry: { icon: 'grid-outline', label: 'SIDEMENU.categories' } },
    providers: [{ provide: Categories, useValue: { getAllCategoriesForSideMenu } }],
  });
  const toast = vi.spyOn(TestBed.inject(Dialogs), 'presentToast').mockResolvedValue();
  const { isOffline } = TestBed.inject(Connectivity);

  isOffline.set(true);
  await press('ion-item');
  expect([toast.mock.calls.length, page.textContent.includes('Fruit')]).toEqual([1, false]);

  isOffline.set(false);
  await press('ion-item');
  expect([toast.mock.calls.length, page.textContent.includes('Fruit')]).toEqual([1, true]);
});

it('says that categories or subcategories could not be read, and asks again with the next tap', async () => {
  const answers = (name: string) =>
    vi
      .fn()
      .mockResolvedValueOnce(undefined)
      .mockResolvedValue([{ id: name, name, isSubcategories: true, status: true }]);
  const catalog = {
    getAllCategoriesForSideMenu: answers('Fruit'),
    getSubcategoriesInNewProduct: answers('Mango'),
  };
  const { page, press, notified } = await openScreen(CatalogTreeComponent, {
    inputs: { entry: { icon: 'grid-outline', label: 'SIDEMENU.categories' } },
    providers: [{ provide: Categories, useValue: catalog }],
  });
  for (const [control, name] of [
    ['ion-item', 'Fruit'],
    ['.expand', 'Mango'],
  ] as const) {
    await press(control);
    expect(notified).toHaveBeenLastCalledWith('some_issue_msg');
    notified.mockClear();
    await press(control);
    expect(page.textContent).toContain(name);
    expect(notified).not.toHaveBeenCalled();
  }
});
