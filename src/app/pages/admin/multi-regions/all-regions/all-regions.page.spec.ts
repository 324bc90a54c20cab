/*
 * Checks when the page warns about customer pincodes that no region serves.
 */
import { openScreen } from '#app/pages/testing/open-screen';
import { MultiRegionService } from '#app/services/multi-region/multi-region.service';
import AllRegionsPage from './all-regions.page.ts';

const region = { id: 'north', name: 'North', active: true, pincodes: ['682001'] };

it.each([
  ['pincodes', 1],
  ['area', 0],
] as const)(
  'names pincodes without a region only if the regions are known to have pincodes: %s',
  async (regionType, count) => {
    // North covers 682001, so only 695001 is left without a region.
    const service = { listCustomerPincodes: async () => ['682001', '695001'] };
    const { page, emit } = await openScreen(AllRegionsPage, {
      providers: [{ provide: MultiRegionService, useValue: service }],
    });
    await emit('multi-region:publishAllRegions', [region] as never);
    // The region type is still unknown here, so there must be no warning yet, whichever type
    // follows.
    expect(page.querySelectorAll('p.hidden')).toHaveLength(0);
    await emit('multi-region:publishActiveStatus', { active: true, regionType });
    expect(page.querySelectorAll('p.hidden')).toHaveLength(count);
  },
);
