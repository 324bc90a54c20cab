import { builtInEnvironment, type EnvironmentConfig } from '#domain/config/environment';
import type {
  CustomDeliveryOption,
  DeliveryPincode,
  DeliverySettings,
} from '#domain/delivery/delivery-settings';
import type { PricingSettings } from '#domain/pricing/calculate-quote';
import { createPricingContext, type PricingContext } from '#domain/pricing/pricing-context';
import type { PaymentInfo } from '#domain/settings/payment-settings';
import type { StoreSettings } from '#domain/settings/store-settings';
import app from '../../package.json' with { type: 'json' };
import { housePosition, town } from '#backend/integrations/maps/fake/town';
import { UPI_QR_PATH } from './images/urls.ts';
import { demoUsers } from './users.ts';
import { findStateCode, states } from '#backend/modules/settings/states';

const shopStreet = town.streets.find(({ name }) => name === 'Market Road')!;
const position = housePosition(shopStreet, 21);
const phoneNo = demoUsers.administrator.phoneNo;
const email = 'hello@example.com';

export const storeAddress = {
  address: `21, ${shopStreet.name}`,
  city: town.name,
  state: town.state,
  stateCode: findStateCode(town.state),
  ...position,
};

const environment: Partial<EnvironmentConfig> = {
  DEFAULT_APP_LANG: 'en',
  supportPhone: '+910000000000',
  productImageLimit: 8,
  socialSigin: true,
  appointmentFeature: true,
  pickDrop: true,
  limitedTimeDeal: true,
  membership: true,
  referralFeature: true,
  productRatings: true,
  resellingFeature: true,
  userSignature: true,
  deliveryFeature: true,
  multiRegion: true,
  multiVendor: true,
  RFQFeature: true,
  subscriptionFeature: true,
  openAlgoliaSearch: true,
};

/** What the prices of a customer depend on in the demo shop. */
export const demoPricing = (uid = '', at = new Date()): PricingContext =>
  createPricingContext({ uid }, { ...builtInEnvironment, ...environment }, at);

const store: StoreSettings & Record<string, unknown> = {
  storeName: 'Velmora',
  storePhone: phoneNo,
  whatsappNumber: phoneNo.slice(3),
  welcomeMsg: 'Welcome to Velmora! Write to us here whenever you need something.',
  allowComment: true,
  commentMsg: 'Add a note about this item',
  allowStoreInfo: true,
  storeInfo: '<p>Groceries and things for the house, from Ernakulam market to your door since 1987.</p>',
  storeAddress,
  facebookUrl: '',
  twitterUrl: '',
  instagramUrl: '',
  youtubeUrl: '',
  shopInactive: false,
  inactiveMsg: 'We are closed today and back tomorrow at eight.',
  offerMsg: '',
  externalContact: { name: '', link: '' },
  loginPopup: { name: true, email: true, dob: false, gst: false, custom: { active: false, name: '' } },
  extraCharge: { chargeName: 'Packing', charge: 0, type: 'flat', maxCharge: 0 },
  allowImageUpload: { isActive: false, name: '', isMandatory: false },
  notificationMessage: 'Free delivery from ₹500, every day but Sunday',
};

const contactUs = {
  location: { active: true, ...position },
  address: [
    {
      heading: 'Our shop',
      address: `21, ${shopStreet.name}, ${town.name} ${shopStreet.pincode}`,
      phoneNo,
      email,
    },
  ],
  faq: [
    {
      quest: 'Where do you deliver?',
      ans: 'All over Kochi, and by courier to every other pincode.',
    },
    {
      quest: 'Can I cancel an order?',
      ans: 'Yes, until it is paid or on its way. Open the order and tap "Cancel Order". After that, write to us in the chat.',
    },
  ],
};

const policies = {
  terms: '<h3>Terms</h3><p>What you order is yours once you have paid and we have delivered it.</p>',
  privacy:
    '<h3>Privacy</h3><p>We keep your name, number and addresses to deliver your orders, and nothing else.</p>',
  cancel:
    '<p>You can cancel an order until it is paid or on its way. After that, write to us in the chat.</p>',
  refund: '<p>What you have paid for a cancelled order goes to your wallet at once.</p>',
  shipping: '<p>We deliver every day but Sunday, usually on the day after your order.</p>',
};

const pincodes = [...new Set(town.streets.map(({ pincode }) => pincode))];
/** Kakkanad and Thripunithura, which are an hour's drive away. */
const remotePincodes = ['682030', '682301'];

const deliveryRows = (cost: string, remoteCost: string): DeliveryPincode[] =>
  pincodes.map(pincode => ({
    pincode,
    active: true,
    ...(remotePincodes.includes(pincode)
      ? { cost: remoteCost, minAmnt: 300, freeDeliveryAmnt: 800 }
      : { cost, minAmnt: null, freeDeliveryAmnt: null }),
  }));

export const delivery: DeliverySettings = {
  defaultDeliveryAmt: '40',
  freeDeliveryAmt: '500',
  isStorePickup: true,
  storePickupCharges: '0',
  isKmBasedDelivery: false,
  chargesPerKm: '0',
  maxDeliveryOfKm: '',
  deliveryByWeight: { active: false, cost: 0, baseWeight: 0, baseCost: 0 },
  isDeliverySchedule: true,
  isDeliveryScheduleMandatory: false,
  deliveryDays: ['Monday', 'Tuesday', 'Wednesday', 'Thursday', 'Friday', 'Saturday'],
  timeSchedules: [
    { start: '09:00 AM', end: '12:00 PM' },
    { start: '04:00 PM', end: '07:00 PM' },
  ],
  maxDaysOfDelivery: 14,
  minHrs: null,
  allowSameDayDelivery: false,
  lastDeliveryTime: '02:00 PM',
  isAllowAllPincodes: true,
  deliveryPincodes: deliveryRows('40', '60'),
  isStoreDelivery: { isActive: true, estimatedTime: '1:0:0' },
  instantDelivery: { isActive: false, time: 2 },
  estimatedTime: '1:0:0',
};

/** Express delivery, which has no free-delivery threshold. */
const express: CustomDeliveryOption = {
  ...delivery,
  isAllowAllPincodes: false,
  defaultDeliveryAmt: '90',
  freeDeliveryAmt: '',
  deliveryPincodes: deliveryRows('90', '90').filter(({ pincode }) => !remotePincodes.includes(pincode)),
  isStorePickup: false,
  isDeliverySchedule: false,
  estimatedTime: '0:2:0',
  availableLocations: { pincodes: pincodes.filter(pincode => !remotePincodes.includes(pincode)) },
};

const payment = {
  autoConfirmOrder: true,
  gstNo: '32ABCDE1234F1Z5',
  panNo: 'ABCDE1234F',
  defaultGst: '18',
  minOrderAmount: '100',
  maxOrderAmount: '',
  isPackagingCharges: false,
  packaging: { label: '', price: 0 },
  isGstApplicable: true,
  isCod: true,
  upiManual: { active: true, upiId: 'velmora@example', qrCode: UPI_QR_PATH },
  custom: {
    active: true,
    name: 'Bank transfer',
    details: 'Velmora Stores\nAccount 0000 1234 5678\nIFSC DEMO0000001',
    textMandatory: true,
    imageMandatory: false,
  },
  generateInvoice: true,
  codPercentage: 100,
} satisfies PaymentInfo;

/** The settings that order prices depend on. */
export const pricingSettings: PricingSettings = { payment, store, delivery };

export const settings: Record<string, object> = {
  'settings/environment': environment,
  'settings/app': { appPackageName: 'com.example.velmora', appVersion: app.version, forceUpdate: false },
  'settings/store': store,
  'settings/states': { codes: states },
  'settings/contactUs': contactUs,
  'settings/policies': policies,
  'features/delivery': delivery,
  'features/delivery/custom/Express': express,
  'features/multiVendor': { active: true, showVendorInfo: true, vendorKmBased: false, vendorKmDistance: 15 },
  'payment/info': payment,
};
