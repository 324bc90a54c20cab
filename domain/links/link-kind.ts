import type { BannerLink } from './banner-link.ts';

/**
 * The kinds of link that the editors offer, in display order, and the `type` that each is stored with. The keys are
 * label keys. The stored text is the English label whatever the editor's language, so that a link works for everyone.
 */
export const LINK_TYPES = {
  none: 'None',
  product: 'Product',
  category: 'Category',
  brand: 'Brand',
  search: 'Search',
  service: 'Service',
  refer_and_earn: 'Refer and earn',
  membership: 'Membership',
} as const;

export type LinkKind = keyof typeof LINK_TYPES;

export const LINK_KINDS = Object.keys(LINK_TYPES) as readonly LinkKind[];

/** The kinds whose target is a record. */
export type RecordLinkKind = Extract<LinkKind, 'product' | 'category' | 'brand' | 'service'>;

export type LinkTarget = Pick<BannerLink, 'isSubcategories' | 'serviceData'> & { id: string; name: string };

export const createLink = (kind: LinkKind, target: LinkTarget = { id: '', name: '' }): BannerLink => ({
  type: LINK_TYPES[kind],
  ...target,
});

/** Recognizes a `type` that is in English, or is one of the `labels` of the current language. */
export function findLinkKind(type: string, labels: Partial<Record<LinkKind, string>>): LinkKind | undefined {
  const english = type.toLowerCase().replaceAll(' ', '_');
  return LINK_KINDS.find(kind => kind === english || labels[kind] === type);
}
