import { productWith } from '#testing/product';
import { LinkTargets } from '#app/services/banners/link-targets';
import { StaffProductSearch } from '#app/services/search-engine/staff-product-search';
import { openScreen } from '../../testing/open-screen.ts';
import BannerLinkingModalPage from './banner-linking-modal.page.ts';

it.each(['product', 'brand'])(
  'closes with the current target when it is tapped again: %s',
  async linkType => {
    const target = { id: 'acme', name: 'Acme' };
    const products = [{ id: 'acme', data: productWith({ prodName: 'Acme' }) }];
    const { page, press } = await openScreen(BannerLinkingModalPage, {
      inputs: { linkType, linkId: 'acme' },
      providers: [
        { provide: StaffProductSearch, useValue: { find: async () => ({ products, pages: 1 }) } },
        { provide: LinkTargets, useValue: { list: async () => [{ id: 'acme', target }] } },
      ],
    });
    const dismiss = vi.fn();
    vi.spyOn(page, 'closest').mockReturnValue({ dismiss } as never);
    await vi.waitFor(() => expect(page.querySelector('.main')).not.toBeNull());
    await press('.main');
    expect(dismiss).toHaveBeenCalledWith(target);
  },
);
