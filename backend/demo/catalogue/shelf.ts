import type { Product } from '#domain/product/product';

/** A category of the demo shop as its owner would write it down. */
export interface Shelf {
  name: string;
  /** An emoji, as everywhere here. */
  picture: string;
  about: string;
  parts: readonly { name: string; picture: string; goods: readonly Goods[] }[];
}

export interface Goods {
  name: string;
  picture: string;
  about: string;
  /** The list price, and what it is sold for if that is less. */
  price?: number | readonly [list: number, selling: number];
  /** In place of a price: packs with a price each. */
  packs?: readonly Pack[];
  brand?: string;
  /** Percent of tax. Fresh food has none. */
  gst?: number;
  rating?: readonly [average: number, people: number];
  /** How many are left. Nobody counts what has no number. */
  left?: number;
  /** Whatever else its record has. */
  more?: Partial<Product>;
}

export type Pack = readonly [weight: string, list: number, selling?: number];
