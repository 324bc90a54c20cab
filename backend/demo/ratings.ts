import type { Rating, RatingSummary } from '#domain/rating/rating';
import { roundMoney } from '#domain/pricing/round-money';
import { placeIn } from './records.ts';

/** In the minutes that lie between two places. */
const day = 24 * 60;

/** By the number of stars, so that they fit whatever was bought. */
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

const people = [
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

/** Stars of two to four people that come close to this average. */
function starsFor(average: number, index: number): readonly number[] {
  const count = 2 + (index % 3);
  const missing = Math.round((5 - average) * count);
  return Array.from({ length: count }, (_, place) => {
    const less = Math.floor(missing / count) + (place < missing % count ? 1 : 0);
    return 5 - less;
  });
}

/** What people thought of a product; `index` tells it from the others. */
export const ratingsOf = (average: number, index: number, now: Date): readonly Rating[] =>
  starsFor(average, index).map((rating, place) => {
    const texts = reviews[rating]!;
    return {
      rating,
      review: texts[(index + place) % texts.length]!,
      userName: people[(index * 2 + place) % people.length]!,
      status: 'approved',
      createdAt: placeIn(now, (3 + place * 9 + (index % 7)) * day),
      photos: [],
    };
  });

export const summaryOf = (ratings: readonly Rating[]): RatingSummary => ({
  avgRating: roundMoney(ratings.reduce((sum, { rating }) => sum + rating, 0) / ratings.length),
  totalRatings: ratings.length,
});
