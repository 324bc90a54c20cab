import { deliveryDates } from '../delivery/delivery-dates.ts';
import type { StoredImage } from '../product/image.ts';
import type { TimeSlot } from '../time/time-slot.ts';

/** Something that customers can request besides products, such as a repair: services/{id}. */
export interface Service {
  name: string;
  /** Rich text. */
  description: string;
  /** Whether a request needs at least one image. */
  imageMandatory?: boolean;
  banner?: Partial<StoredImage>;
  schedule?: ServiceSchedule;
  /** The regions where the service is offered, in a multi-region shop. */
  regionId?: readonly string[];
  createdAt: Date;
}

export interface ServiceSchedule {
  /** Whether a request can name a date and a time. */
  active: boolean;
  /** Whether it must name a date. */
  mandatory: boolean;
  /** How many days are offered, counted from tomorrow. */
  maxDays: number;
  /** English weekday names. */
  days: readonly string[];
  timeSchedules: readonly TimeSlot[];
}

export const defaultSchedule: ServiceSchedule = {
  active: false,
  mandatory: false,
  maxDays: 7,
  days: [],
  timeSchedules: [],
};

/** Returns the days that a customer can choose from, tomorrow first. */
export const offeredDates = (
  { active, days, maxDays }: ServiceSchedule,
  now: Date,
  timeZone: string,
): readonly Date[] =>
  active ? deliveryDates({ deliveryDays: days, maxDaysOfDelivery: maxDays }, now, timeZone).days : [];

export const serviceBannerUrl = ({ banner }: Pick<Service, 'banner'>): string =>
  banner?.url ? banner.mob || banner.url : 'assets/img/service-default-banner.png';
