import { Component, signal } from '@angular/core';
import { maxLength, required } from '@angular/forms/signals';
import { TestBed } from '@angular/core/testing';
import { TranslateService } from '@ngx-translate/core';
import { openScreen } from '#app/pages/testing/open-screen';
import type { ProductSearchResult } from '#domain/search/product-search';
import { productWith } from '#testing/product';
import { Connectivity } from '#app/platform/cloud/connectivity';
import { findThousandsSign } from '#app/platform/labels/number-notation';
import { StaffProductSearch } from '#app/services/search-engine/staff-product-search';
import { ImagePicker } from '#app/services/shared/image-picker';
import { NumberFieldComponent, parseNumber } from './form/number-field.component.ts';
import { RichTextFieldComponent } from './form/rich-text-field.component.ts';
import { Editor, GalleryFieldComponent, ProductPickerComponent, ResourceList } from './index.ts';

@Component({ selector: 'app-test-page', template: '' })
class TestPage {
  readonly save = vi.fn(async (_: object) => true);
  readonly reorder = vi.fn(async (_: object, _sortedAt: Date) => true);
  readonly editor = new Editor({
    defaults: { name: '', rows: [{ cost: 1 }], active: true },
    rules: ({ name }) => {
      required(name, { message: 'ADD_BRAND.please_enter_brand_name' });
      maxLength(name, 20);
    },
    save: changes => this.save(changes),
  });
  readonly list = new ResourceList({
    request: ['brands:getAllBrandsForAdmin'],
    rows: 'brands:publishAllBrandsForAdmin',
    reorder: this.reorder,
  });
  readonly pagedList = new ResourceList({
    request: ['user:getPendingOrdersForAdmin'],
    rows: 'user:publishPendingOrdersForAdmin',
    paging: { request: ['user:loadMorePendingOrdersForAdmin'], end: 'user:noMorePendingOrdersForAdmin' },
  });
}

@Component({ selector: 'app-empty-page', template: '' })
class EmptyPage {}

async function open() {
  const screen = await openScreen(EmptyPage);
  return { ...screen, ...TestBed.createComponent(TestPage).componentInstance };
}

it('saves edited and missing fields only, and keeps edits when the save fails', async () => {
  const { editor, save } = await open();
  editor.load({ name: 'Tea', rows: [{ cost: 2 }] });
  editor.form.name().value.set('');
  await editor.save();
  expect(save).not.toHaveBeenCalled();
  expect(editor.error()?.message).toBe('ADD_BRAND.please_enter_brand_name');
  editor.form.name().value.set('Tea'.repeat(7));
  await editor.save();
  expect(editor.error()).toMatchObject({ message: 'ADMIN_KIT.max_length', maxLength: 20 });

  editor.form.name().value.set('Coffee');
  save.mockResolvedValueOnce(false);
  await editor.save();
  editor.load({ name: 'From another device' });
  expect([editor.error()?.message, editor.value().name]).toEqual(['SHARED.some_issue_msg', 'Coffee']);

  await editor.save();
  expect(save).toHaveBeenLastCalledWith({ name: 'Coffee', active: true });
  expect(editor.dirty()).toBe(false);
});

it('names a lost connection as the reason for a failed save, also after it is restored', async () => {
  const { editor, save } = await open();
  const { isOffline } = TestBed.inject(Connectivity);
  editor.load({ name: 'Tea' });
  save.mockResolvedValueOnce(false);
  isOffline.set(true);
  await editor.save();
  isOffline.set(false);
  expect(editor.error()?.message).toBe('SHARED.offline');
});

it.each([
  { from: 0, to: 1, time: 1_500_000 },
  { from: 2, to: 0, time: 3_300_000 },
  { from: 0, to: 2, time: 700_000 },
])('moves row $from to $to, and back if that cannot be saved', async ({ from, to, time }) => {
  const { list, reorder, emit } = await open();
  const rows = [3, 2, 1].map(n => ({ id: `${n}`, sortedAt: new Date(n * 1_000_000) }));
  await emit('brands:publishAllBrandsForAdmin', rows as never);
  reorder.mockResolvedValue(false);

  const moving = list.move(from, to);
  expect(list.visible()[to]).toEqual({ id: rows[from].id, sortedAt: new Date(time) });
  await moving;
  expect(list.visible()).toEqual(rows);
});

it('makes room for a row between rows that have the same time', async () => {
  const { list, reorder, emit } = await open();
  const rows = [90, 5, 5, 5, 5].map((seconds, n) => ({ id: `${n}`, sortedAt: new Date(seconds * 1000) }));
  await emit('brands:publishAllBrandsForAdmin', rows as never);
  await list.move(4, 2);
  const order = list.visible().map(row => [(row as { id: string }).id, row.sortedAt.getTime() / 1000]);
  expect(order).toEqual([
    ['0', 90],
    ['1', 25],
    ['4', 15],
    ['2', 5],
    ['3', 5],
  ]);
  expect(reorder.mock.calls.map(([row]) => row)).toEqual([rows[1], rows[4]]);
});

it('can load more again once rows were added to a list whose end was reached', async () => {
  const { pagedList, emit } = await open();
  const publishRows = (count: number) =>
    emit('user:publishPendingOrdersForAdmin', Array.from({ length: count }, () => ({})) as never);
  await publishRows(2);
  await emit('user:noMorePendingOrdersForAdmin');
  await publishRows(2);
  expect(pagedList.end()).toBe('nothing');
  await publishRows(3);
  expect(pagedList.end()).toBe('more');
});

it.each([
  ['en', '٤٩٫٥', '49.5'],
  ['en', '49,50', '49.50'],
  ['en', '.5', '0.5'],
  ['en', '', ''],
  ['en', '1.125', '1.125'],
  ['en', '0,125', '0.125'],
  ['en', '1,500', undefined],
  ['en', '1,234.5', undefined],
  ['en', '-1', undefined],
  ['de', '1,125', '1.125'],
  ['de', '1.500', undefined],
  ['fr', '1,125', '1.125'],
  ['fr', '1.500', undefined],
])('reads in "%s" the text "%s" as %s', (language, text, number) =>
  expect(parseNumber(text, { thousandsSigns: findThousandsSign(language) })).toBe(number),
);

it('shows a number as it has to be typed in the language', async () => {
  const errors = [{ kind: 'max', max: 1.05 }];
  const inputs = { label: 'NEW_PRODUCT.price', value: 1.125, touched: true, errors };
  const { find, settled } = await openScreen(NumberFieldComponent, { inputs });
  expect(find<HTMLInputElement>('input').value).toBe('1.125');
  const translate = TestBed.inject(TranslateService);
  translate.setTranslation('de', { ADMIN_KIT: { max: 'höchstens {{max}}' } });
  translate.use('de');
  await settled();
  expect(find<HTMLInputElement>('input').value).toBe('1,125');
  expect(find('.error').textContent).toContain('höchstens 1,05');
});

it('makes the first image the cover, skips a repeated one and stops at the limit', async () => {
  const imageActionSheet = async (add: (urls: string[]) => void) => add(['a', 'a', 'b', 'c']);
  const { page, press, notified } = await openScreen(GalleryFieldComponent, {
    inputs: { label: 'Images', withCover: true, limit: 2 },
    providers: [{ provide: ImagePicker, useValue: { imageActionSheet } }],
  });
  const covers = () =>
    [...page.querySelectorAll('.marker')].map(marker => marker.getAttribute('aria-pressed'));

  await press('.add');
  expect(covers()).toEqual(['true', 'false']);
  expect(notified).toHaveBeenCalledExactlyOnceWith('SHARED.max_upload_limit_msg');
  await press('.tile:nth-child(2) .marker');
  expect(covers()).toEqual(['false', 'true']);
  await press('.tile:nth-child(2) .remove');
  expect(covers()).toEqual(['false']);
});

it('leaves out the colors of a pasted text, which can be white', async () => {
  const { find } = await openScreen(RichTextFieldComponent, { inputs: { label: 'Text' } });
  const html = '<p style="color: white; background-color: black; text-align: center">Fresh</p>';
  const clipboardData = {
    items: [{ type: 'text/html', getAsString: (use: (html: string) => void) => use(html) }],
  };
  const area = find('[contenteditable]');
  area.dispatchEvent(Object.assign(new Event('paste'), { clipboardData }));
  expect(area.innerHTML).toContain('<p style="text-align: center;">Fresh</p>');
});

describe('the product picker', () => {
  @Component({
    selector: 'app-picker-page',
    imports: [ProductPickerComponent],
    template: `
      <input #box (input)="search.set(box.value)" />
      <app-product-picker [search]="search()" [picked]="['salt']" [pick]="pick" />
    `,
  })
  class PickerPage {
    readonly search = signal('');
    readonly pick = pick;
  }

  const pick = vi.fn((_: { id: string }) => new Promise(() => {}));
  const resultOf = (ids: string[], pages = 1): ProductSearchResult => ({
    products: ids.map(id => ({ id, data: productWith({ prodName: id }) })),
    pages,
  });

  async function openPicker(find: StaffProductSearch['find']) {
    const screen = await openScreen(PickerPage, {
      providers: [{ provide: StaffProductSearch, useValue: { find } }],
    });
    const names = () => [...screen.page.querySelectorAll('.name')].map(name => name.textContent.trim());
    return {
      ...screen,
      expectNames: (expected: string[]) => vi.waitFor(() => expect(names()).toEqual(expected)),
    };
  }

  it('fills the screen with further pages, and picks a product only once', async () => {
    const { page, expectNames } = await openPicker(async (_, index) =>
      resultOf(index ? ['tea', 'rice'] : ['salt', 'tea'], 2),
    );
    await expectNames(['salt', 'tea', 'rice']);
    const [salt, tea] = page.querySelectorAll<HTMLElement>('.main');
    for (const row of [salt, tea, tea]) row.click();
    expect(pick.mock.calls.map(([{ id }]) => id)).toEqual(['tea']);
  });

  it('drops the late response to an earlier search', async () => {
    let respond!: (result: ProductSearchResult) => void;
    const late = new Promise<ProductSearchResult>(resolve => (respond = resolve));
    const { type, settled, expectNames } = await openPicker(async text => (text ? resultOf([text]) : late));
    await type('input', 'rice');
    await expectNames(['rice']);
    respond(resultOf(['tea']));
    await settled();
    await expectNames(['rice']);
  });

  it('offers a retry after a failed search', async () => {
    const find = vi.fn(async () => resultOf(['tea'])).mockRejectedValueOnce(new Error('offline'));
    const { press, expectNames } = await openPicker(find);
    await press('app-loading-state ion-button');
    await expectNames(['tea']);
  });
});
