import { inject, Service } from '@angular/core';
import type {
  Appointment,
  AppointmentItem,
  BookingRequest,
  BookingResult,
} from '#domain/appointment/appointment';
import {
  findAppointmentObstacle,
  isUpcoming,
  type AppointmentObstacle,
} from '#domain/appointment/closed-time';
import type { QueryOn } from '#domain/cloud/document-types';
import { newestFirst } from '#domain/cloud/query';
import type { WithId } from '#domain/cloud/values';
import type { TimeSlot } from '#domain/time/time-slot';
import { RequestFailure } from '#app/bus/bus';
import { serviceBus } from '#app/bus/service-bus';
import { Documents } from '#app/platform/cloud/documents';
import { Functions } from '#app/platform/cloud/functions';
import { ServerClock } from '#app/platform/cloud/server-clock';
import { ConfigService } from '#app/platform/config/config.service';
import { ErrorLog } from '#app/platform/log/error-log';
import { LocalStore } from '#app/platform/storage/local-store';

export const APPOINTMENTS_PAGE_SIZE = 50;

type Row = WithId<Appointment>;

/** Books, lists and rejects appointments. Lists are newest first, and undefined after a failure. */
@Service()
export class AppointmentService {
  private readonly clock = inject(ServerClock);
  private readonly documents = inject(Documents);
  private readonly errors = inject(ErrorLog);
  private readonly functions = inject(Functions);
  private readonly store = inject(LocalStore);
  private readonly timeZone = inject(ConfigService).environment.timeZone;

  /** The latest bookings of the signed-in user that are known. They can be read without a connection. */
  knownUserAppointments: readonly Row[] | undefined;

  constructor() {
    serviceBus('appointment-service').on('auth:signedOut', () => (this.knownUserAppointments = undefined));
  }

  async bookAppointment(request: BookingRequest): Promise<BookingResult | RequestFailure> {
    try {
      return await this.functions.call('appointments-bookAppointment', request);
    } catch (error) {
      this.errors.log(error, 'appointment-service:bookAppointment');
      return new RequestFailure(error);
    }
  }

  /** Returns the times of a day that others have taken: none if the server cannot be reached, because it decides anyway. */
  async findFullTimes(item: AppointmentItem, date: string): Promise<TimeSlot[]> {
    const times = await this.errors.guard('appointment-service:findFullTimes', () =>
      this.functions.call('appointments-findFullTimes', { item, date }),
    );
    return times ?? [];
  }

  /** Returns the page of the signed-in user's bookings that follows `last`. */
  async getUserAppointments(last?: Row): Promise<Row[] | undefined> {
    const rows = await this.listPage([['user.id', '==', (await this.store.get('uid')) ?? '']], last);
    if (rows && !last) this.knownUserAppointments = rows;
    return rows;
  }

  /** Returns the page of all bookings that follows `last`. */
  getAllAppointments(last?: Row): Promise<Row[] | undefined> {
    return this.listPage([], last);
  }

  /** Returns what stands in the way of the upcoming appointments among `bookings`, by their ids. Undefined after a failure. */
  findObstacles(bookings: readonly Row[]): Promise<ReadonlyMap<string, AppointmentObstacle> | undefined> {
    const upcoming = bookings.filter(booking => isUpcoming(booking, this.clock.now(), this.timeZone));
    const pathOf = ({ item: { id, parentId } }: Row) =>
      parentId ? (`products/${parentId}/options/${id}` as const) : (`products/${id}` as const);
    return this.errors.guard('appointment-service:findObstacles', async () => {
      const paths = [...new Set(upcoming.map(pathOf))];
      const products = new Map(
        await Promise.all(paths.map(async path => [path, await this.documents.read(path)] as const)),
      );
      const obstacles = new Map<string, AppointmentObstacle>();
      for (const booking of upcoming) {
        const product = products.get(pathOf(booking));
        const obstacle = product && findAppointmentObstacle(booking, product);
        if (obstacle) obstacles.set(booking.id, obstacle);
      }
      return obstacles;
    });
  }

  rejectAppointment(id: string): Promise<boolean> {
    return this.errors.succeeds('appointment-service:rejectAppointment', () =>
      this.documents.update(`appointments/${id}`, { status: 'rejected' }),
    );
  }

  private listPage(where: QueryOn<'appointments'>['where'], last?: Row): Promise<Row[] | undefined> {
    return this.errors.guard('appointment-service:listPage', () =>
      this.documents.list('appointments', {
        where,
        ...newestFirst('createdAt'),
        limit: APPOINTMENTS_PAGE_SIZE,
        ...(last && { after: [last.createdAt, last.id] }),
      }),
    );
  }
}
