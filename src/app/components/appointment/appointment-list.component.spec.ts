import { Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import type { Appointment } from '#domain/appointment/appointment';
import type { AppointmentObstacle } from '#domain/appointment/closed-time';
import type { WithId } from '#domain/cloud/values';
import { openScreen } from '#app/pages/testing/open-screen';
import { Connectivity } from '#app/platform/cloud/connectivity';
import AppointmentBookingsPage from '#app/pages/user/appointment-bookings/appointment-bookings.page';
import { AppointmentService } from '#app/services/appointment/appointment.service';
import { AppointmentListComponent } from './appointment-list.component.ts';

const booking = {
  ...{ id: 'b1', appointmentId: 1, status: 'accepted', item: { id: 'massage', name: 'Massage', price: 1 } },
  schedule: { date: '28-12-2026', day: 'Monday', slot: { start: '10:00 AM', end: '11:00 AM' } },
  createdAt: new Date(0),
} as WithId<Appointment>;
const loadPage = vi.fn<(last?: object) => Promise<WithId<Appointment>[] | undefined>>();
const findObstacles = vi.fn(
  async (): Promise<ReadonlyMap<string, AppointmentObstacle> | undefined> => new Map(),
);

@Component({
  imports: [AppointmentListComponent],
  template: `
    <div class="ion-page">
      <app-appointment-list [loadPage]="loadPage" [findObstacles]="findObstacles" />
    </div>
  `,
})
class PageComponent {
  protected readonly loadPage = loadPage;
  protected readonly findObstacles = findObstacles;
}

it('shows a rejection that happened while the page was covered by another', async () => {
  loadPage.mockResolvedValueOnce([booking]).mockResolvedValueOnce([{ ...booking, status: 'rejected' }]);
  const { find, page, settled } = await openScreen(PageComponent);
  expect(page.textContent).not.toContain('SHARED.rejected');
  for (const event of ['ionViewWillLeave', 'ionViewWillEnter'])
    find('.ion-page').dispatchEvent(new CustomEvent(event));
  await settled();
  expect(page.textContent).toContain('SHARED.rejected');
  expect(page.querySelectorAll('ion-card')).toHaveLength(1);
});

it('loads the newest appointments again if only that has failed, and not those that follow', async () => {
  loadPage.mockResolvedValueOnce([booking]).mockResolvedValueOnce(undefined);
  const { find, page, press, settled } = await openScreen(PageComponent);
  for (const event of ['ionViewWillLeave', 'ionViewWillEnter'])
    find('.ion-page').dispatchEvent(new CustomEvent(event));
  await settled();
  loadPage.mockImplementationOnce(async last => (last ? [] : [{ ...booking, status: 'rejected' }]));
  await press('app-load-more ion-button');
  expect(page.textContent).toContain('SHARED.rejected');
  expect(page.querySelectorAll('ion-card')).toHaveLength(1);
});

it('keeps the known bookings on the screen if they cannot be loaded again', async () => {
  const { page } = await openScreen(AppointmentBookingsPage, {
    providers: [
      {
        provide: AppointmentService,
        useValue: { knownUserAppointments: [booking], getUserAppointments: async () => undefined },
      },
    ],
  });
  expect(page.querySelectorAll('ion-card')).toHaveLength(1);
});

it('leaves out the line of a price that is agreed later, but shows one of 0', async () => {
  const priced = (price: number | null) => ({
    ...booking,
    id: `b${price}`,
    item: { ...booking.item, price },
  });
  loadPage.mockResolvedValueOnce([priced(null), priced(0)]);
  const { page } = await openScreen(PageComponent);
  const cards = [...page.querySelectorAll('ion-card')];
  expect(cards.map(card => card.textContent.includes('appointment_price'))).toEqual([false, true]);
  expect(cards[1]?.textContent).toContain('0.00');
});

it('marks an appointment whose vendor was switched off, also if that could not be read at first', async () => {
  loadPage.mockResolvedValueOnce([booking]);
  findObstacles
    .mockResolvedValueOnce(undefined)
    .mockResolvedValueOnce(new Map([[booking.id, 'vendorInactive']]));
  const { page, settled } = await openScreen(PageComponent);
  expect(page.textContent).not.toContain('vendor_inactive');
  const { isOffline } = TestBed.inject(Connectivity);
  for (const state of [true, false]) {
    isOffline.set(state);
    await settled();
  }
  expect(page.textContent).toContain('vendor_inactive');
});
