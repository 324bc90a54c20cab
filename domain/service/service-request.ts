import { isSameSlot } from '../delivery/delivery-slots.ts';
import type { StoredImage } from '../product/image.ts';
import type { TimeObstacle } from '../order/order-obstacles.ts';
import { endOfSlot } from '../time/end-of-slot.ts';
import { addDays, shopDay, weekdayName } from '../time/shop-day.ts';
import type { TimeSlot } from '../time/time-slot.ts';
import type { PhoneVerification } from '../user/verified-phone.ts';
import type { Service, ServiceSchedule } from './service.ts';

export const MAX_REQUEST_CHARACTERS = 5000;
export const MAX_REQUEST_IMAGES = 10;

/** A request with images is "Uploading" until they have all arrived. Only then is it sent to the shop. */
export type ServiceRequestStatus = 'Uploading' | 'Pending' | 'Completed';

/** The date and time that a customer asks for. */
export interface RequestedTime {
  date: Date | null;
  time: TimeSlot | null;
}

/** serviceRequests/{id} */
export interface ServiceRequest extends PhoneVerification {
  serviceId: string;
  /** The service's name when the request was sent. */
  serviceName: string;
  /** The customer's description of what is needed. */
  response: string;
  responseAt: Date;
  status: ServiceRequestStatus;
  schedule?: RequestedTime;
  /** Added by the server as the images are uploaded. */
  attachments?: readonly StoredImage[];
  userId: string;
  userName: string;
  userPhone: string;
}

const isOffered = (day: Date, time: TimeSlot | null, schedule: ServiceSchedule, timeZone: string): boolean =>
  schedule.days.includes(weekdayName(day, timeZone)) &&
  (!time || schedule.timeSchedules.some(slot => isSameSlot(slot, time)));

/**
 * Why the shop has to agree another time with the customer of a pending request. Switching off a service's schedule closes
 * nothing: customers only stop choosing a time.
 */
export function findRequestObstacle(
  { status, schedule }: Pick<ServiceRequest, 'status' | 'schedule'>,
  service: Pick<Service, 'schedule'> | undefined,
  now: Date,
  timeZone: string,
): TimeObstacle | undefined {
  const { date, time } = schedule ?? {};
  if (status !== 'Pending' || !date) return undefined;
  if (endOfSlot(date, time ?? undefined, timeZone) <= now) return 'passed';
  const current = service?.schedule;
  return current?.active && !isOffered(date, time ?? null, current, timeZone) ? 'closed' : undefined;
}

/** Whether a service's schedule allows the requested date and time. */
export function fitsSchedule(
  { date, time }: RequestedTime,
  schedule: ServiceSchedule,
  now: Date,
  timeZone: string,
): boolean {
  const { active, mandatory, maxDays } = schedule;
  if (!date) return !time && !(active && mandatory);
  const day = shopDay(date, timeZone);
  // Today is accepted because the form may have been opened before midnight.
  const today = shopDay(now, timeZone);
  return (
    active &&
    day >= today &&
    day <= addDays(today, maxDays, timeZone) &&
    isOffered(day, time, schedule, timeZone)
  );
}
