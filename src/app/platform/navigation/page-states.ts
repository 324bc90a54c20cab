import type { Brand } from '#domain/brand/brand';
import type { Category, Subcategory } from '#domain/category/category';
import type { WithId } from '#domain/cloud/values';
import type { Coupon } from '#domain/coupon/coupon';
import type { Filter } from '#domain/filter/filter';
import type { Order } from '#domain/order/order';
import type { OrderLine } from '#domain/order/order-line';
import type { OrderResale } from '#domain/order/resale';
import type { PickDropOrder } from '#domain/pick-drop/pick-drop-order';
import type { LatLng } from '#domain/places/geocoding';
import type { Product } from '#domain/product/product';
import type { Banner } from '#domain/promo/banner';
import type { Offer } from '#domain/promo/offer';
import type { Region } from '#domain/region/region';
import type { Service } from '#domain/service/service';
import type { ServiceRequest } from '#domain/service/service-request';
import type { User } from '#domain/user/user';
import type { ColorSwatch } from '#domain/variants/color-swatch';
import type { VendorOrderView } from '#domain/vendor/vendor-order';
import type { Vendor } from '#domain/vendor/vendor';
import type { AddressFlow } from '#app/pages/user/new-address/address-flow';
import type { ShopState } from '#app/pages/user/shop/list-source';
import type {
  CustomPaymentSettings,
  OrderToPay,
  UpiManualSettings,
} from '#app/services/order/order-payment.topics';
import type { OrderAwaitingPayment } from '#app/services/order/order.topics';

/** Unlike the id of its document. An order has no number before it is stored. */
type OrderNumber = Order['orderId'];

/**
 * What each page is told by the page that opens it, by the path of its route. Callers must pass the fields that are not
 * optional. The page reads them with `navigationState`. A page that is not listed takes no state.
 */
export interface PageStates {
  // Shoppers
  'auto-confirm-payment': { orderData: OrderAwaitingPayment; isCodAvailableForCoupon: boolean };
  'custom-payment-option': { order: OrderToPay; customOption: CustomPaymentSettings };
  'location-map': {
    /** The number of the order, which tells who delivers it now. */
    orderId: number | null;
    agentId: string | undefined;
    deliveryLatLng: LatLng | undefined;
    routeFromUserSide?: boolean;
  };
  'new-address': AddressFlow;
  'order-payment': { orderId: number; userId?: string };
  'product-details': {
    productId: string;
    /** The list page's copy of the product, shown until the server responds. */
    product?: Product;
    /** The option to select, if the product was opened from one. */
    optionId?: string;
    /** Color of the base product. */
    defaultColor?: Partial<ColorSwatch>;
  };
  'request-details': { requestData: WithId<ServiceRequest> };
  'resale-order': {
    /** Empty or missing if the order has no record yet. */
    resale: OrderResale | Record<string, never> | undefined;
    orderedProducts: readonly OrderLine[];
    /** What was sold on of each line, see `resoldUnits`. */
    units?: readonly number[];
    /** The order's document id. */
    orderId: string;
    viewBy: 'reseller' | 'admin';
  };
  'search-items': { searchTxt?: string };
  'select-address': AddressFlow;
  'select-language': { routeFromSidemenu?: boolean };
  'service-response': {
    /** Gives each service a page of its own. */
    serviceId: string | undefined;
    serviceData: WithId<Service> | undefined;
  };
  shop: Partial<ShopState>;
  'shop-subcategories': { categoryId: string; categoryName: string };
  'upi-manual-payment': { order: OrderToPay; upiManual: UpiManualSettings };
  'user-cart': { view?: 'cart' | 'quotation' };
  'user-order-details': { orderId: OrderNumber };
  'vendor-info': { vendorId: string | undefined; vendorName: string | undefined };
  'view-pdf': { pdfUrl: string; orderId: OrderNumber };

  // Administrators and managers. Editors without a record create one.
  'add-brand': { brandData?: WithId<Brand> };
  'add-coupon-codes': { editCodeData?: WithId<Coupon> };
  'add-filter': { filterData?: WithId<Filter> };
  'add-region': { regionData?: WithId<Region> };
  'add-subcategories': { categoryId: string; subcategoryData?: WithId<Subcategory> };
  'add-vendor': { vendorData?: WithId<Vendor> };
  'admin-allusers-details': { uid: string; udata?: User; activeTabIndex?: number };
  'admin-chat': { userId: string };
  'admin-products-options': { pid: string };
  'banner-settings': { bannerData: Banner | null; index: number };
  categories: { categoryData?: WithId<Category> };
  'create-service': { serviceData?: WithId<Service> };
  'new-product': {
    /** Missing for a new product. For an option: the id of its product. */
    productId?: string;
    isOptionProduct?: boolean;
    optionId?: string;
    /** With either of these, the page stays open after saving. */
    routeFromCategories?: boolean;
    routeFromOptions?: boolean;
  };
  'offer-create': { offerData?: WithId<Offer> };
  'order-details': { orderId: OrderNumber };
  'request-complete': { requestData: WithId<ServiceRequest> };

  // Delivery agents and vendors
  'delivery-navigation': {
    deliveryLatLng: LatLng;
    orderId: OrderNumber;
    /** Says what the customer still has to pay, also where there is no connection. */
    order: Order;
  };
  'delivery-order-details': { orderId: OrderNumber };
  'pickup-navigation': { order: WithId<PickDropOrder> };
  'vendor-order-details': { orderDocId: string; order: VendorOrderView };
}
