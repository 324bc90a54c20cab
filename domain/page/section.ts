/** A block of a page that the shop's owner composes. */
export interface Section {
  widgetType: WidgetType;
  /** Names its record in widgets. */
  widgetID: string;
  sectionName: string;
  /** "app" and "all" show in the app. */
  location: string;
  /** The regions in which it shows, where the shop has several. */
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
