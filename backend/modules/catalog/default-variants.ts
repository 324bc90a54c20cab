import type { ColorSwatch } from '#domain/variants/color-swatch';
import type { VariantTemplate, VariantType } from '#domain/variants/variant-type';
import type { DocumentStore } from '#backend/engine/store/store';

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

/**
 * Gives a new shop the variant types, price list templates and colors that the product editor offers, since no screen
 * creates them. Runs once, so that entries which the owner deletes stay deleted.
 */
export const seedDefaultVariants = (store: DocumentStore): Promise<void> =>
  store.transaction(async tx => {
    if (await tx.read('variants/types')) return;
    await tx.set('variants/types', {
      attributes: types.map((type): VariantType => ({ type, active: true })),
    });
    for (const [name, template] of Object.entries(templates))
      await tx.set(`variants/templates/options/${name}`, template);
    for (const [index, [name, code]] of Object.entries(colors).entries()) {
      const color: ColorSwatch = { name, code, image: '' };
      const createdAt = new Date(tx.now.getTime() - index); // the library lists the newest first
      await tx.set(`variants/colors/options/${name.toLowerCase()}`, { ...color, createdAt });
    }
  });
