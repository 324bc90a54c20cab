import type { Rating } from '#domain/rating/rating';
import { sortTimestamp } from './records.ts';

/** `sortTimestamp` counts in minutes. */
const DAY_MINUTES = 24 * 60;

/** Review texts by star rating, generic enough for any product. */
const reviews: Readonly<Record<number, readonly string[]>> = {
  5: [
    'We order it every week.',
    'Better than at the market, and here within the hour.',
    'My mother asked where I got it. That says everything.',
    '',
    'Exactly as described.',
  ],
  4: ['Good, though the last one was a little better.', 'Very good. A larger pack would be nice.', ''],
  3: ['All right for the price.', 'It came late, but it was fine.'],
  2: ['Not what I hoped for. They gave me my money back at once.'],
};

const reviewers = [
  'Anjali',
  'Joseph K.',
  'Priya',
  'Faisal',
  'Leela Thomas',
  'Arun',
  'Mini',
  'Deepak R.',
  'Sara',
];

/** Returns two to four star ratings whose mean is close to `average`. */
function distributeStars(average: number, index: number): readonly number[] {
  const count = 2 + (index % 3);
  const missing = Math.round((5 - average) * count);
  return Array.from({ length: count }, (_, position) => {
    const deduction = Math.floor(missing / count) + (position < missing % count ? 1 : 0);
    return 5 - deduction;
  });
}

/** Builds a product's ratings. `index` varies the texts, names and dates between products. */
export const buildRatings = (average: number, index: number, now: Date): readonly Rating[] =>
  distributeStars(average, index).map((rating, position) => {
    const texts = reviews[rating]!;
    return {
      rating,
      review: texts[(index + position) % texts.length]!,
      userName: reviewers[(index * 2 + position) % reviewers.length]!,
      status: 'approved',
      createdAt: sortTimestamp(now, (3 + position * 9 + (index % 7)) * DAY_MINUTES),
      photos: [],
    };
  });
