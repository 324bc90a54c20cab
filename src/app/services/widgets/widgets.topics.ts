export interface WidgetsTopics {
  /** A list of products on a page has nothing in it. */
  'widgets:publishnoProductsForList': [];
}
