import { inject, Service } from '@angular/core';
import type { Appointment, BookingRequest, BookingResult } from '#domain/appointment/appointment';
import { isBookedTimeClosed, isUpcoming } from '#domain/appointment/closed-time';
import type { QueryOn } from '#domain/cloud/document-types';
import { newestFirst } from '#domain/cloud/query';
import type { WithId } from '#domain/cloud/values';
import type { Product } from '#domain/product/product';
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

  async bookAppointment(request: BookingRequest): Promise<BookingResult | 'error'> {
    const result = await this.errors.guard('appointment-service:bookAppointment', () =>
      this.functions.call('appointments-bookAppointment', request),
    );
    return result ?? 'error';
  }

  /** Returns the page of the signed-in user's bookings that follows `last`. */
  async getUserAppointments(last?: Row): Promise<Row[] | undefined> {
    return this.listPage([['user.id', '==', (await this.store.get('uid')) ?? '']], last);
  }

  /** Returns the page of all bookings that follows `last`. */
  getAllAppointments(last?: Row): Promise<Row[] | undefined> {
    return this.listPage([], last);
  }

  /** Returns the ids of the upcoming appointments among `bookings` whose time staff have closed since. */
  async findClosedTimes(bookings: readonly Row[]): Promise<readonly string[]> {
    const upcoming = bookings.filter(booking => isUpcoming(booking, this.clock.now(), this.timeZone));
    const pathOf = ({ item: { id, parentId } }: Row) =>
      parentId ? (`products/${parentId}/options/${id}` as const) : (`products/${id}` as const);
    const products = new Map<string, Product | undefined>();
    await this.errors.guard('appointment-service:findClosedTimes', () =>
      Promise.all(
        [...new Set(upcoming.map(pathOf))].map(async path =>
          products.set(path, await this.documents.read(path)),
        ),
      ),
    );
    const isClosed = (booking: Row) => {
      const product = products.get(pathOf(booking));
      return !!product && isBookedTimeClosed(booking, product);
    };
    return upcoming.filter(isClosed).map(({ id }) => id);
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
