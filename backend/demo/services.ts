import { bannerImage } from './images/urls.ts';
import { allRegionIds } from './regions.ts';
import { slugify, sortTimestamp, type Records } from './records.ts';

const weekdays = ['Monday', 'Tuesday', 'Wednesday', 'Thursday', 'Friday'];

/** The bookable services of the demo shop. */
const services = [
  {
    name: 'Sadya for your guests',
    banner: bannerImage('3f9a5f', '🍌', '🥥', '🍛'),
    description:
      '<p>Twenty-two dishes on a banana leaf, cooked in your yard. Tell us how many will come, and when.</p>',
    days: [...weekdays, 'Saturday', 'Sunday'],
  },
  {
    name: 'Knives sharpened',
    banner: bannerImage('5f6f8f', '✂️', '✨', '🔪'),
    description: '<p>At your door, while you wait. Scissors too.</p>',
    days: weekdays,
  },
  {
    name: 'Old paper collected',
    banner: bannerImage('d98a4a', '📦', '♻️', '📰'),
    description: '<p>We weigh it, pay for it, and take it away.</p>',
    days: ['Saturday'],
  },
];

export const serviceIds = services.map(({ name }) => slugify(name));

export const serviceRecords = (now: Date): Records => ({
  'features/services': { isActive: true },
  ...Object.fromEntries(
    services.map(({ name, banner, description, days }, index) => [
      `services/${slugify(name)}`,
      {
        name,
        description,
        banner,
        imageMandatory: false,
        schedule: {
          active: true,
          mandatory: true,
          maxDays: 14,
          days,
          timeSchedules: [
            { start: '09:00 AM', end: '12:00 PM' },
            { start: '03:00 PM', end: '06:00 PM' },
          ],
        },
        regionId: allRegionIds,
        createdAt: sortTimestamp(now, index),
      },
    ]),
  ),
});
