import type { ContactRequest } from '#domain/feedback/contact-request';
import type { Feedback } from '#domain/feedback/feedback';
import type { PriceRequest } from '#domain/price-request/price-request';
import { defaultProfileImage } from '#domain/user/user';
import { pileImage } from './images/urls.ts';
import { sortTimestamp, type Records } from './records.ts';
import { demoUsers, type DemoUser } from './users.ts';

const { shopper, shopperWithLongName, shopperWithoutAddress } = demoUsers;

/** Feedback, contact requests and price requests. */
export function customerMessageRecords(now: Date): Records {
  const hoursAgo = (hours: number) => sortTimestamp(now, hours * 60);
  const feedback = (user: DemoUser, hours: number, description: string, photos: string[] = []): Feedback => ({
    userId: user.uid,
    userName: user.name,
    userPhone: user.phoneNo,
    isPhoneVerified: true,
    description,
    images: photos.map(subject => pileImage(subject, 'fdf1d6')).map(({ url, mob }) => ({ url, mob })),
    createdAt: hoursAgo(hours),
  });
  const priceRequest = (
    { name, phoneNo, isPhoneVerified = true }: DemoUser,
    hours: number,
  ): PriceRequest => ({
    name,
    phoneNo,
    isPhoneVerified,
    profilePic: defaultProfileImage,
    active: false,
    createdOn: hoursAgo(hours),
  });
  return {
    'feedbacks/mangoes': feedback(
      shopper,
      3,
      'The mangoes were the best we have had this season, and nothing was bruised. The bananas were still a little green, so we had to wait two days. Could you let us choose how ripe we want them?',
      ['🥭', '🍌'],
    ),
    'feedbacks/evening-slot': feedback(shopperWithLongName, 30, 'Please add a delivery slot after 8 pm.'),
    'contactUs/office-order': {
      name: 'Joseph Mathew',
      phoneNo: '+911000000042',
      email: 'joseph@example.com',
      reason: 'We would like a weekly fruit basket for an office of 40 people. Do you offer bulk prices?',
      createdAt: hoursAgo(5),
    } satisfies ContactRequest,
    [`priceRequests/${shopperWithLongName.uid}`]: priceRequest(shopperWithLongName, 2),
    [`priceRequests/${shopperWithoutAddress.uid}`]: priceRequest(shopperWithoutAddress, 26),
  };
}
