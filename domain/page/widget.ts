import type { BannerLink } from '../links/banner-link.ts';
import type { Product } from '../product/product.ts';

/** A section's content, widgets/{id}. Which fields are set depends on the widget type. */
export interface Widget {
  serviceList?: readonly string[];
  categoryList?: readonly string[];
  brandList?: readonly string[];
  vendorsList?: readonly string[];
  /** The video's id on the hosting site. */
  videoID?: string;
  coverImage?: WidgetImage;
  /** Rich text. */
  description?: string;
  btnTxt?: string;
  pdfUrl?: string;
  formTitle?: string;
  banner?: { url?: string; mob?: string; thumb?: string };
  inputs?: readonly FormInput[];
  buttonName?: string;
  multipleSubmissions?: boolean;
}

export interface WidgetImage {
  /** The URL of the full-size original. */
  org: string;
  mob?: string;
  thumb?: string;
}

export interface FormInput {
  name: string;
  type: 'text' | 'email' | 'number' | 'date' | 'textarea' | 'select' | 'document';
  required?: boolean;
  options?: readonly string[];
  multiple?: boolean;
}

/** widgets/{id}/slides/{id}, newest first. */
export interface WidgetSlide {
  image: WidgetImage;
  link?: BannerLink;
  active: boolean;
  createdAt: Date;
}

/** widgets/{id}/products/{id of the product}, newest first. */
export interface WidgetProduct {
  /** A copy of the product that the server keeps up to date. */
  data: Product;
  sortedAt: Date;
}

/** forms/{id} */
export interface FormSubmission {
  /** Values by input name. A file's value is its URL. */
  formData: Readonly<Record<string, unknown>>;
  widgetId: string;
  userId: string;
  createdAt: Date;
}
