import { bannerOf } from './pictures/urls.ts';
import { everywhere } from './regions.ts';
import { idOf, placeIn, type Records } from './records.ts';

const weekdays = ['Monday', 'Tuesday', 'Wednesday', 'Thursday', 'Friday'];

/** What the shop does beside selling. */
const services = [
  {
    name: 'Sadya for your guests',
    banner: bannerOf('3f9a5f', '🍌', '🥥', '🍛'),
    description:
      '<p>Twenty-two dishes on a banana leaf, cooked in your yard. Tell us how many will come, and when.</p>',
    days: [...weekdays, 'Saturday', 'Sunday'],
  },
  {
    name: 'Knives sharpened',
    banner: bannerOf('5f6f8f', '✂️', '✨', '🔪'),
    description: '<p>At your door, while you wait. Scissors too.</p>',
    days: weekdays,
  },
  {
    name: 'Old paper collected',
    banner: bannerOf('d98a4a', '📦', '♻️', '📰'),
    description: '<p>We weigh it, pay for it, and take it away.</p>',
    days: ['Saturday'],
  },
];

export const serviceIds = services.map(({ name }) => idOf(name));

export const serviceRecords = (now: Date): Records => ({
  'features/services': { isActive: true },
  ...Object.fromEntries(
    services.map(({ name, banner, description, days }, index) => [
      `services/${idOf(name)}`,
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
        regionId: everywhere,
        createdAt: placeIn(now, index),
      },
    ]),
  ),
});
