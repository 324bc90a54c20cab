/** The link target of a banner, offer, promo popup or push notification. */
export interface BannerLink {
  /** A fixed keyword, or the label of a `LinkKind`. */
  type: string;
  id?: string | readonly string[];
  /** Takes precedence over `id`. */
  ids?: readonly string[];
  /** The target's name, or the search text. */
  name?: string;
  /** For a category: open its subcategories instead of its products. */
  isSubcategories?: boolean;
  /** For a service: its full record. */
  serviceData?: Readonly<Record<string, unknown>>;
  /** For a subcategory: its parent category. */
  categoryId?: string;
  /** For the types "external" and "pdf". */
  url?: string;
}

/** The screens that a push notification can open. */
export type NotificationLinkType =
  'adminMsg' | 'userMsg' | 'adminOrderMsg' | 'userOrderMsg' | 'deliveryMsg' | 'pickDropMsg' | 'feedbackMsg';
export type NotificationLink = Pick<BannerLink, 'ids'> & { type: NotificationLinkType };
