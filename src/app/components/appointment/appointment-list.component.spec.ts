import { Component } from '@angular/core';
import type { Appointment } from '#domain/appointment/appointment';
import type { WithId } from '#domain/cloud/values';
import { openScreen } from '#app/pages/testing/open-screen';
import { AppointmentListComponent } from './appointment-list.component.ts';

const booking = {
  ...{ id: 'b1', appointmentId: 1, status: 'accepted', item: { id: 'massage', name: 'Massage', price: 1 } },
  schedule: { date: '28-12-2026', day: 'Monday', slot: { start: '10:00 AM', end: '11:00 AM' } },
  createdAt: new Date(0),
} as WithId<Appointment>;
const loadPage = vi.fn<() => Promise<WithId<Appointment>[]>>();

@Component({
  imports: [AppointmentListComponent],
  template: '<div class="ion-page"><app-appointment-list [loadPage]="loadPage" /></div>',
})
class PageComponent {
  protected readonly loadPage = loadPage;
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
