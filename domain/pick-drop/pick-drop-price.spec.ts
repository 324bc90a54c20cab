import { expect, it } from 'vitest';
import { pickDropPrice } from './pick-drop-price.ts';

const deliveryByWeight = { baseCost: 50, baseWeight: 5, cost: 10 };
const settings = { active: true, deliveryByWeight, costPerKm: 0, gst: 18 };

it.each([
  [0, 86.68],
  [1, 86.68],
  [8, 122.08],
])('prices a package of %d kg at %d', (weight, price) => {
  expect(pickDropPrice({ weight }, 23.456, settings)).toBe(price);
});
