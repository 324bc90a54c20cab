import type { ColorSwatch } from '#domain/variants/color-swatch';
import type { VariantTemplate, VariantType } from '#domain/variants/variant-type';
import { sortTimestamp, type Records } from './records.ts';

const types = ['size', 'weight', 'volume', 'pieces', 'other'];

/** Keyed by display name. */
const templates: Record<string, VariantTemplate> = {
  'Clothing sizes': { type: 'size', values: ['XS', 'S', 'M', 'L', 'XL', 'XXL'] },
  'Kitchen weights': { type: 'weight', values: ['100 g', '250 g', '500 g', '1 kg', '2 kg', '5 kg'] },
  Bottles: { type: 'volume', values: ['200 ml', '500 ml', '1 l', '2 l'] },
};

const colors: Record<string, string> = {
  White: '#ffffff',
  Black: '#1f2328',
  Grey: '#8a929c',
  Red: '#cc2f3a',
  Orange: '#ee8a2b',
  Yellow: '#f2c531',
  Green: '#2f9e5f',
  Blue: '#2f6fcc',
  Purple: '#7d4fc4',
  Pink: '#e873a6',
};

/** The variant types, price list templates and colors available in the product editor. */
export const variantRecords = (now: Date): Records => ({
  'variants/types': { attributes: types.map((type): VariantType => ({ type, active: true })) },
  ...Object.fromEntries(
    Object.entries(templates).map(([name, template]) => [`variants/templates/options/${name}`, template]),
  ),
  ...Object.fromEntries(
    Object.entries(colors).map(([name, code], index) => [
      `variants/colors/options/${name.toLowerCase()}`,
      { name, code, image: '', createdAt: sortTimestamp(now, index) } satisfies ColorSwatch & {
        createdAt: Date;
      },
    ]),
  ),
});
