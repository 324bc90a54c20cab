/** What a tap on a banner, an offer, the pop-up or a push message opens. */
export interface BannerLink {
  /** A fixed word, or the label of a kind in the language in which it was saved. */
  type: string;
  id?: string | readonly string[];
  /** Wins over `id`. */
  ids?: readonly string[];
  /** The target's name, or what to search for. */
  name?: string;
  /** Of a category: it is browsed by its subcategories. */
  isSubcategories?: boolean;
  /** The whole record of a service. */
  serviceData?: Readonly<Record<string, unknown>>;
  /** Of a subcategory: the category that it belongs to. */
  categoryId?: string;
  /** Of "external" and "pdf". */
  url?: string;
}
