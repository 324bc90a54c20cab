import type { BannerLink } from '../links/banner-link.ts';
import type { Product } from '../product/product.ts';

/** What a section shows, widgets/{id}. Each kind has fields of its own. */
export interface Widget {
  serviceList?: readonly string[];
  categoryList?: readonly string[];
  brandList?: readonly string[];
  vendorsList?: readonly string[];
  /** Its id on the public video site. */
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
  /** In full size. */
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
  /** A copy that the backend keeps up to date. */
  data: Product;
  sortedAt: Date;
}

/** forms/{id} */
export interface FormSubmission {
  /** By the name of the input; a file is its address. */
  formData: Readonly<Record<string, unknown>>;
  widgetId: string;
  userId: string;
  createdAt: Date;
}
