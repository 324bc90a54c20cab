import type { BannerLink } from '#domain/links/banner-link';
import type { PageLayout, Section, WidgetType } from '#domain/page/section';
import type { FormInput, Widget, WidgetImage, WidgetProduct, WidgetSlide } from '#domain/page/widget';
import type { AboutContent } from '#domain/settings/shop-documents';
import type { AllFieldValidators } from '#backend/engine/access/field-rules';
import type { RecordShape } from '#backend/engine/access/record-shape';
import {
  isBoolean,
  isDate,
  isObject,
  isRichText,
  isText,
  listOf,
  objectOf,
  objectWith,
  oneOf,
  optional,
} from '#backend/engine/access/validators';

const widgetTypes: Record<WidgetType, true> = {
  services: true,
  categories: true,
  brands: true,
  vendors: true,
  'banner-slider': true,
  'image-banner': true,
  'product-carousel': true,
  'product-list': true,
  'video-block': true,
  'image-block': true,
  'text-block': true,
  form: true,
  document: true,
};

/** The sections of a page, a product or a vendor. */
export const areSections = listOf(
  objectOf<Section>({
    widgetType: oneOf(...Object.keys(widgetTypes)),
    widgetID: isText,
    sectionName: isText,
    location: isText,
    regionId: optional(listOf(isText, 1000)),
  }),
);

/** pages/{id} */
export const pageFields: AllFieldValidators<PageLayout & AboutContent> = {
  name: isText,
  sections: areSections,
  pageTitle: isText,
  pageContent: isRichText,
  bannerImageURL: objectWith({ org: optional(isText) }),
};

const isWidgetImage = objectOf<WidgetImage>({ org: isText, mob: optional(isText), thumb: optional(isText) });

const isInput = objectOf<FormInput>({
  name: isText,
  type: oneOf('text', 'email', 'number', 'date', 'textarea', 'select', 'document'),
  required: optional(isBoolean),
  options: optional(listOf(isText, 1000)),
  multiple: optional(isBoolean),
});

const areIds = listOf(isText, 1000);

/** widgets/{id} */
export const widgetFields: AllFieldValidators<Widget> = {
  serviceList: areIds,
  categoryList: areIds,
  brandList: areIds,
  vendorsList: areIds,
  videoID: isText,
  coverImage: isWidgetImage,
  description: isRichText,
  btnTxt: isText,
  pdfUrl: isText,
  formTitle: isText,
  banner: objectWith({ url: optional(isText), mob: optional(isText), thumb: optional(isText) }),
  inputs: listOf(isInput),
  buttonName: isText,
  multipleSubmissions: isBoolean,
};

/** widgets/{id}/slides/{id} */
export const slideShape: RecordShape<WidgetSlide> = {
  fields: {
    image: isWidgetImage,
    link: objectOf<BannerLink>({
      type: isText,
      id: optional(value => isText(value) || areIds(value)),
      ids: optional(areIds),
      name: optional(isText),
      isSubcategories: optional(isBoolean),
      serviceData: optional(isObject),
      categoryId: optional(isText),
      url: optional(isText),
    }),
    active: isBoolean,
    createdAt: isDate,
  },
  mandatory: ['image', 'active', 'createdAt'],
};

/** widgets/{id}/products/{id}. The server adds `data`. */
export const widgetProductShape: RecordShape<WidgetProduct> = {
  fields: { data: value => typeof value === 'object', sortedAt: isDate },
  mandatory: ['sortedAt'],
};
