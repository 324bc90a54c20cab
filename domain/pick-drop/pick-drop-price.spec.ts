import { expect, it } from 'vitest';
import type { WeightType } from './pick-drop-order.ts';
import { pickDropPrice } from './pick-drop-price.ts';

const settings = { active: true, deliveryByWeight: { baseCost: 50, baseWeight: 5, cost: 10 }, gst: 18 };

it.each<[WeightType, number, number]>([
  ['less_than', 0, 86.68],
  ['less_than', 8, 86.68],
  ['more_than', 8, 122.08],
  ['more_than', 1, 86.68],
])('prices a package of the class %s and %d kg at %d', (weightType, weight, price) => {
  expect(pickDropPrice({ weightType, weight }, 23.456, settings)).toBe(price);
});
