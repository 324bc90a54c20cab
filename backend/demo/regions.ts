import type { MultiRegionSettings, Region } from '#domain/region/region';
import { houseAt, town } from '#backend/integrations/maps/fake/town';
import { placeIn, type Records } from './records.ts';

const regions: Readonly<Record<string, { name: string; shopIn: string; areas: readonly string[] }>> = {
  city: {
    name: 'Ernakulam',
    shopIn: 'Market Road',
    areas: ['Marine Drive', 'Kaloor', 'Ernakulam', 'Kadavanthra', 'Panampilly Nagar', 'Thevara'],
  },
  west: { name: 'Fort Kochi', shopIn: 'Princess Street', areas: ['Fort Kochi', 'Mattancherry'] },
  east: {
    name: 'Kakkanad',
    shopIn: 'Seaport Road',
    areas: ['Edappally', 'Kakkanad', 'Vyttila', 'Thripunithura'],
  },
};

export const everywhere = Object.keys(regions);

/** Ready to be switched on. Until then everybody buys everything, and nobody is asked where they live. */
const settings: MultiRegionSettings = { active: false, regionType: 'pincodes' };

export const regionRecords = (now: Date): Records => ({
  'features/multiRegion': settings,
  ...Object.fromEntries(
    Object.entries(regions).map(([id, { name, shopIn, areas }], index): [string, Region] => [
      `features/multiRegion/regions/${id}`,
      {
        name,
        active: true,
        pincodes: [
          ...new Set(
            town.streets.filter(({ area }) => areas.includes(area)).map(({ pincode }) => Number(pincode)),
          ),
        ],
        createdAt: placeIn(now, index),
        ...houseAt(
          town.streets.find(({ name }) => name === shopIn)!,
          1,
        ),
      },
    ]),
  ),
});
