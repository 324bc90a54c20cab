/** One block of a page layout composed by the shop's owner. */
export interface Section {
  widgetType: WidgetType;
  /** The id of the document in `widgets`. */
  widgetID: string;
  sectionName: string;
  /** The app shows sections with the location "app" or "all". */
  location: string;
  /** The regions where the section is visible, in a multi-region shop. */
  regionId?: readonly string[];
}

export type WidgetType =
  | 'services'
  | 'categories'
  | 'brands'
  | 'banner-slider'
  | 'image-banner'
  | 'product-carousel'
  | 'product-list'
  | 'video-block'
  | 'image-block'
  | 'text-block'
  | 'form'
  | 'document'
  | 'vendors';

/** pages/{id}; "homepage" is the home tab. */
export interface PageLayout {
  name?: string;
  sections?: readonly Section[];
}
