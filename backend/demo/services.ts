import { builtInEnvironment } from '#domain/config/environment';
import { offeredDates, type ServiceSchedule } from '#domain/service/service';
import type { ServiceRequest } from '#domain/service/service-request';
import { bannerImage, pileImage } from './images/urls.ts';
import { allRegionIds } from './regions.ts';
import { slugify, sortTimestamp, type Records } from './records.ts';
import { demoUsers, type DemoUser } from './users.ts';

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

const buildSchedule = (days: readonly string[]): ServiceSchedule => ({
  active: true,
  mandatory: true,
  maxDays: 14,
  days,
  timeSchedules: [
    { start: '09:00 AM', end: '12:00 PM' },
    { start: '03:00 PM', end: '06:00 PM' },
  ],
});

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
        schedule: buildSchedule(days),
        regionId: allRegionIds,
        createdAt: sortTimestamp(now, index),
      },
    ]),
  ),
});

export function serviceRequestRecords(now: Date): Records {
  const request = (
    user: DemoUser,
    serviceIndex: number,
    hoursAgo: number,
    response: string,
  ): ServiceRequest => {
    const { name, days } = services[serviceIndex]!;
    const responseAt = sortTimestamp(now, hoursAgo * 60);
    const schedule = buildSchedule(days);
    const [, date = null] = offeredDates(schedule, responseAt, builtInEnvironment.timeZone);
    return {
      serviceId: slugify(name),
      serviceName: name,
      response,
      responseAt,
      status: 'Pending',
      schedule: { date, time: schedule.timeSchedules[0]! },
      attachments: [],
      userId: user.uid,
      userName: user.name,
      userPhone: user.phoneNo,
      isPhoneVerified: true,
    };
  };
  const { shopper, shopperWithLongName } = demoUsers;
  return {
    'serviceRequests/knives': {
      ...request(shopper, 1, 4, 'Three kitchen knives and a pair of tailoring scissors. Please ring twice.'),
      attachments: ['🔪', '✂️'].map(subject => pileImage(subject, 'fdf1d6')),
    },
    'serviceRequests/sadya': request(
      shopperWithLongName,
      0,
      20,
      'A birthday lunch for forty, no onion or garlic.',
    ),
    'serviceRequests/paper': {
      ...request(shopper, 2, 24 * 20, 'About 25 kg of newspapers and some cardboard boxes.'),
      status: 'Completed',
    },
  };
}
