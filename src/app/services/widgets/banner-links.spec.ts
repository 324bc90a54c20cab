import { TestBed } from '@angular/core/testing';
import type { BannerLink } from '#domain/links/banner-link';
import type { Role } from '#domain/user/role';
import { Documents } from '#app/platform/cloud/documents';
import { NavController } from '#app/platform/ionic';
import { LabelService } from '#app/platform/labels/label.service';
import { LocalStore } from '#app/platform/storage/local-store';
import { SignInGate } from '../auth/sign-in-gate.ts';
import { BannerLinks } from './banner-links.ts';

const arabic = { category: 'فئة', brand: 'ماركة', product: 'منتج', search: 'بحث' };
const labels = { BANNER_SETTINGS: arabic, CO_CATEGORY_GRID: {} };

/** Opens the link and returns what was opened: a route with its state, "sign-in", or an external URL. */
async function openLink(
  link: BannerLink | undefined,
  role: Role | 'guest',
  source?: 'notification',
  whileOpening?: () => Promise<void>,
) {
  const opened: unknown[] = [];
  const navigateForward = async (path: string, { state, queryParams }: Record<string, object> = {}) =>
    opened.push(path, ...[state, queryParams].filter(Boolean));
  TestBed.configureTestingModule({
    providers: [
      { provide: Documents, useValue: { read: async () => ({ name: 'Fruit' }) } },
      { provide: LabelService, useValue: { labels } },
      { provide: NavController, useValue: { navigateForward } },
    ],
  });
  vi.spyOn(TestBed.inject(SignInGate), 'openLoginModal').mockImplementation(async () => {
    opened.push('sign-in');
  });
  vi.spyOn(window, 'open').mockImplementation(url => (opened.push(url), null));
  const store = TestBed.inject(LocalStore);
  await store.keepOnly();
  if (role !== 'guest') await Promise.all([store.set('uid', 'u1'), store.set('userRole', role)]);
  const opening = TestBed.inject(BannerLinks).bannerLink({ link }, source);
  await whileOpening?.();
  await opening;
  return opened;
}

it.each<[string, BannerLink | undefined, readonly unknown[]]>([
  [
    'one category',
    { type: 'Category', id: 'c1', name: 'Fruit' },
    ['shop', { categoryId: 'c1', categoryName: 'Fruit' }],
  ],
  [
    'a category with subcategories, saved in Arabic',
    { type: 'فئة', id: ['c1'], name: 'Fruit', isSubcategories: true },
    ['shop-subcategories', { categoryId: 'c1', categoryName: 'Fruit' }],
  ],
  [
    'several brands',
    { type: 'Brand', id: '', ids: ['b1', 'b2'] },
    ['tagged-items', { type: 'brands', values: '["b1","b2"]' }],
  ],
  ['a search', { type: 'Search', id: '', name: 'rice' }, ['sign-in']],
  [
    'a subcategory',
    { type: 'subcategory', id: 's1', name: 'Berries', categoryId: 'c1' },
    ['shop', { categoryId: 's1', categoryName: 'Berries', subcatParentId: 'c1', subcatParentName: 'Fruit' }],
  ],
  ['a page', { type: 'page', id: 'about' }, ['custom-page', { values: '["about"]' }]],
  ['the referral of a guest', { type: 'Refer and earn', id: '' }, ['sign-in']],
  ['the chat as a guest', { type: 'adminMsg' }, []],
  ['an external URL', { type: 'external', url: 'https://shop.example/news' }, ['https://shop.example/news']],
  ['an external URL without a scheme', { type: 'external', url: 'shop.example' }, ['https://shop.example']],
  ['an uploaded file', { type: 'pdf', url: '/files/menu.pdf' }, ['/files/menu.pdf']],
  ['a script', { type: 'pdf', url: 'javascript:alert(1)' }, []],
  ['no target', { type: 'None', id: '', name: '' }, []],
  ['a banner without a link', undefined, []],
])('a guest who taps %s', async (_, link, expected) => {
  expect(await openLink(link, 'guest')).toEqual(expected);
});

it.each<[string, Role | 'guest', readonly string[]]>([
  ['None', 'admin', ['tabs/tabs/chat-bot']],
  ['None', 'guest', []],
  ['ブランド', 'user', ['tabs/tabs/chat-bot']],
  ['ブランド', 'admin', []],
])('a push notification of type "%s" for the role "%s" opens %j', async (type, role, expected) => {
  expect(await openLink({ type }, role, 'notification')).toEqual(expected);
});

it('opens the cart if a sign-in completes during the delay', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout'] });
  const signIn = async () => {
    await TestBed.inject(LocalStore).set('uid', 'u1');
    await vi.advanceTimersByTimeAsync(2000);
  };
  expect(await openLink({ type: 'cart' }, 'guest', undefined, signIn)).toEqual(['user-cart']);
});
