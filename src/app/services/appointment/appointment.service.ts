import { inject, Service } from '@angular/core';
import type { Appointment, BookingRequest, BookingResult } from '#domain/appointment/appointment';
import type { QueryOn } from '#domain/cloud/document-types';
import { newestFirst } from '#domain/cloud/query';
import type { WithId } from '#domain/cloud/values';
import { Documents } from '#app/platform/cloud/documents';
import { Functions } from '#app/platform/cloud/functions';
import { ErrorLog } from '#app/platform/log/error-log';
import { LocalStore } from '#app/platform/storage/local-store';

export const APPOINTMENTS_PAGE_SIZE = 50;

type Row = WithId<Appointment>;

/** Books, lists and rejects appointments. Lists are newest first, and undefined after a failure. */
@Service()
export class AppointmentService {
  private readonly documents = inject(Documents);
  private readonly errors = inject(ErrorLog);
  private readonly functions = inject(Functions);
  private readonly store = inject(LocalStore);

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
