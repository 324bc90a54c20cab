import { Component } from '@angular/core';
import { required } from '@angular/forms/signals';
import { TestBed } from '@angular/core/testing';
import { openScreen } from '#app/pages/testing/open-screen';
import { parseNumber } from './form/number-field.component.ts';
import { Editor, ResourceList } from './index.ts';

@Component({ selector: 'app-test-page', template: '' })
class TestPage {
  readonly save = vi.fn(async (_: object) => true);
  readonly reorder = vi.fn(async (_: object, _sortedAt: Date) => true);
  readonly editor = new Editor({
    defaults: { name: '', rows: [{ cost: 1 }], active: true },
    rules: form => required(form.name, { message: 'ADD_BRAND.please_enter_brand_name' }),
    save: changes => this.save(changes),
  });
  readonly list = new ResourceList({
    request: ['brands:getAllBrandsForAdmin'],
    rows: 'brands:publishAllBrandsForAdmin',
    reorder: this.reorder,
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

  editor.form.name().value.set('Coffee');
  save.mockResolvedValueOnce(false);
  await editor.save();
  editor.load({ name: 'From another device' });
  expect([editor.error()?.message, editor.value().name]).toEqual(['SHARED.some_issue_msg', 'Coffee']);

  await editor.save();
  expect(save).toHaveBeenLastCalledWith({ name: 'Coffee', active: true });
  expect(editor.dirty()).toBe(false);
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

it.each([
  ['٤٩٫٥', '49.5'],
  ['49,50', '49.50'],
  ['.5', '0.5'],
  ['', ''],
  ['1,500', undefined],
  ['-1', undefined],
])('reads "%s" as %s', (text, number) => expect(parseNumber(text)).toBe(number));
