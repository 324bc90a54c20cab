import type { MultiRegionSettings, Region } from '#domain/region/region';
import { housePosition, town } from '#backend/integrations/maps/fake/town';
import { sortTimestamp, type Records } from './records.ts';

const regions: Readonly<Record<string, { name: string; shopStreet: string; areas: readonly string[] }>> = {
  city: {
    name: 'Ernakulam',
    shopStreet: 'Market Road',
    areas: ['Marine Drive', 'Kaloor', 'Ernakulam', 'Kadavanthra', 'Panampilly Nagar', 'Thevara'],
  },
  west: { name: 'Fort Kochi', shopStreet: 'Princess Street', areas: ['Fort Kochi', 'Mattancherry'] },
  east: {
    name: 'Kakkanad',
    shopStreet: 'Seaport Road',
    areas: ['Edappally', 'Kakkanad', 'Vyttila', 'Thripunithura'],
  },
};

export const allRegionIds = Object.keys(regions);

/** Configured but disabled. Until it is enabled, all products are available and users are not asked for a region. */
const settings: MultiRegionSettings = { active: false, regionType: 'pincodes' };

export const regionRecords = (now: Date): Records => ({
  'features/multiRegion': settings,
  ...Object.fromEntries(
    Object.entries(regions).map(([id, { name, shopStreet, areas }], index): [string, Region] => [
      `features/multiRegion/regions/${id}`,
      {
        name,
        active: true,
        pincodes: [
          ...new Set(
            town.streets.filter(({ area }) => areas.includes(area)).map(({ pincode }) => Number(pincode)),
          ),
        ],
        createdAt: sortTimestamp(now, index),
        ...housePosition(
          town.streets.find(({ name }) => name === shopStreet)!,
          1,
        ),
      },
    ]),
  ),
});
