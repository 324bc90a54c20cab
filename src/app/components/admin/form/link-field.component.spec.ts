import { TestBed } from '@angular/core/testing';
import { builtInEnvironment } from '#domain/config/environment';
import type { BannerLink } from '#domain/links/banner-link';
import { ConfigService } from '#app/platform/config/config.service';
import { LabelService } from '#app/platform/labels/label.service';
import { ModalPages } from '#app/platform/navigation/modal-pages';
import { Dialogs } from '#app/services/dialogs/dialogs';
import { LinkFieldComponent } from './link-field.component.ts';

const none = { type: 'None', id: '', name: '' };
const fruit = { type: 'Kategorie', id: 'c1', name: 'Fruit', isSubcategories: true };
const typed = (searchTxt: string) => ({ role: 'confirm', data: { values: { searchTxt } } });

/** Renders the field in German. `answer` is the result of the picker or of the prompt. */
async function render(inputs: object, answer?: object) {
  const labels = { SHARED: {}, BANNER_SETTINGS: { category: 'Kategorie', brand: 'Marke' } };
  const dialogs = { presentDialog: async () => answer ?? { role: 'cancel' }, presentToast: vi.fn() };
  TestBed.configureTestingModule({
    providers: [
      { provide: ConfigService, useValue: { environment: { ...builtInEnvironment, membership: true } } },
      { provide: LabelService, useValue: { labels } },
      { provide: ModalPages, useValue: { open: async () => answer } },
      { provide: Dialogs, useValue: dialogs },
    ],
  });
  const fixture = TestBed.createComponent(LinkFieldComponent);
  for (const [name, value] of Object.entries({ label: 'Link', ...inputs }))
    fixture.componentRef.setInput(name, value);
  await fixture.whenStable();
  const buttons = [...(fixture.nativeElement as HTMLElement).querySelectorAll('button')];
  const kinds = buttons.map(button => button.textContent.trim().replace('BANNER_SETTINGS.', ''));
  return { field: fixture.componentInstance, buttons, kinds };
}

it.each<[string, string, object | undefined, BannerLink]>([
  ['picks a brand', 'brand', { id: 'b1', name: 'Acme' }, { type: 'Brand', id: 'b1', name: 'Acme' }],
  ['closes the brand picker', 'brand', undefined, none],
  ['closes the category picker', 'category', undefined, fruit],
  ['chooses the membership', 'membership', undefined, { ...none, type: 'Membership' }],
  ['enters a search text', 'search', typed(' rice'), { type: 'Search', id: '', name: ' rice' }],
  ['enters an empty search text', 'search', typed(''), none],
  ['cancels the search prompt', 'search', undefined, none],
])('edits a category link when the user %s', async (_, kind, answer, expected) => {
  const { field, buttons, kinds } = await render({ value: fruit }, answer);
  buttons[kinds.findIndex(text => text.startsWith(kind))]!.click();
  await new Promise(resolve => setTimeout(resolve));
  expect(field.value()).toEqual(expected);
});

it.each([
  [{}, 'membership'],
  [{ without: 'membership' }, ''],
  [{ without: 'membership', value: { type: 'subcategory', name: 'Berries' } }, 'Berries'],
])('offers the kinds of the enabled features, given %j', async (inputs, last) => {
  const { kinds } = await render(inputs);
  expect(kinds.join(' ')).toBe(`none product category brand search service ${last}`.trim());
});
