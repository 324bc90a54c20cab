import { Component, computed, inject, input, linkedSignal, resource, signal } from '@angular/core';
import type { AppointmentItem } from '#domain/appointment/appointment';
import { bookableDays, findOpenSlot, isOpenSlot } from '#domain/appointment/bookable-days';
import { isSameSlot } from '#domain/delivery/delivery-slots';
import type { AppointmentPlan } from '#domain/product/product';
import type { TimeSlot } from '#domain/time/time-slot';
import { RequestFailure } from '#app/bus/bus';
import { EmptyStateComponent } from '#app/components/ui/empty-state/empty-state.component';
import { ModalHeaderComponent } from '#app/components/ui/modal-header/modal-header.component';
import { DayTimePipe } from '#app/components/ui/pipes/day-time.pipe';
import { IsolatePipe } from '#app/components/ui/pipes/isolate.pipe';
import { LocalDatePipe } from '#app/components/ui/pipes/local-date.pipe';
import { CurrencyPipe } from '#app/components/ui/price/currency.pipe';
import { StatusChipComponent } from '#app/components/ui/status-chip/status-chip.component';
import { newId } from '#app/platform/cloud/new-id';
import { ServerClock } from '#app/platform/cloud/server-clock';
import { ConfigService } from '#app/platform/config/config.service';
import {
  IonButton,
  IonContent,
  IonFooter,
  IonItem,
  IonLabel,
  IonToolbar,
  NavController,
} from '#app/platform/ionic';
import { IonCard, IonRadio, IonRadioGroup, IonSegment, IonSegmentButton } from '#app/platform/ionic-lazy';
import { LabelService } from '#app/platform/labels/label.service';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { modalCloser } from '#app/platform/navigation/modal-closer';
import { AppointmentService } from '#app/services/appointment/appointment.service';
import { Dialogs } from '#app/services/dialogs/dialogs';
import { SharedProducts } from '#app/services/shared/shared-products';
import { ShopStatus } from '#app/services/shared/shop-status';

/** Modal that books a day and a time slot of a product. Closes with `{ booked: true }` after a booking. */
@Component({
  selector: 'app-appointment-schedules',
  imports: [
    CurrencyPipe,
    DayTimePipe,
    EmptyStateComponent,
    IonButton,
    IonCard,
    IonContent,
    IonFooter,
    IonItem,
    IonLabel,
    IonRadio,
    IonRadioGroup,
    IonSegment,
    IonSegmentButton,
    IonToolbar,
    IsolatePipe,
    LocalDatePipe,
    ModalHeaderComponent,
    StatusChipComponent,
    TranslatePipe,
  ],
  templateUrl: './appointment-schedules.page.html',
  styleUrl: './appointment-schedules.page.css',
})
export default class AppointmentSchedulesPage {
  readonly item = input<AppointmentItem>();
  readonly maxDays = input(0);
  readonly schedules = input<AppointmentPlan['schedules']>([]);

  protected readonly showsPrices = inject(SharedProducts).showsPrices;
  private readonly appointmentService = inject(AppointmentService);
  private readonly clock = inject(ServerClock);
  private readonly close = modalCloser();
  private readonly config = inject(ConfigService);
  private readonly dialogs = inject(Dialogs);
  private readonly labels = inject(LabelService);
  private readonly navigation = inject(NavController);
  private readonly shopStatus = inject(ShopStatus);

  protected readonly scheduleSlots = computed(() =>
    bookableDays(
      { maxDays: this.maxDays(), schedules: this.schedules() },
      this.clock.now(),
      this.config.environment.timeZone,
    ),
  );
  protected readonly isOpenSlot = isOpenSlot;
  /** Starts on the first day that has something to book. */
  protected readonly dayIndex = linkedSignal(() =>
    Math.max(
      0,
      this.scheduleSlots().findIndex(({ slots }) => slots.some(isOpenSlot)),
    ),
  );
  protected readonly activeDay = computed(() => this.scheduleSlots().at(this.dayIndex()));
  protected readonly chosenTimes = signal<TimeSlot | undefined>(undefined);
  /** The choice carries over to another day only if that day offers the same slot. */
  protected readonly selectedTime = computed(() => {
    const [day, times] = [this.activeDay(), this.chosenTimes()];
    return day && times && !this.isFull(times) ? findOpenSlot(day, times) : undefined;
  });
  /** The offered item, at the price that the server has named since. */
  protected readonly currentItem = linkedSignal(this.item);
  /** Stays the same until the choice changes, so that a retry after a lost response does not book twice. */
  private readonly request = computed(() => {
    const [item, day, slot] = [this.currentItem(), this.activeDay(), this.selectedTime()];
    return item && day && slot && { requestId: newId(), item, schedule: { date: day.date, slot } };
  });
  protected readonly isBooking = signal(false);
  private readonly fullTimes = resource({
    params: () => {
      const [item, date] = [this.item(), this.activeDay()?.date];
      return item && date ? { item, date } : undefined;
    },
    loader: ({ params: { item, date } }) => this.appointmentService.findFullTimes(item, date),
  });

  protected isFull(slot: TimeSlot): boolean {
    return !!this.fullTimes.value()?.some(full => isSameSlot(full, slot));
  }

  protected async bookAppointment(): Promise<void> {
    const request = this.request();
    if (!request || this.isBooking()) return;
    const { appointment_booked, slot_not_available } = this.labels.labels.APPOINTMENT_SCHEDULE;
    this.isBooking.set(true);
    await this.dialogs.presentLoading();
    const result = await this.appointmentService.bookAppointment(request);
    if (result === 'added') {
      await this.dialogs.dismissLoading();
      await this.close({ booked: true });
      await this.navigation.navigateRoot('tabs/tabs/shop-categories');
      return this.dialogs.presentResult(appointment_booked, 'success');
    }
    this.isBooking.set(false);
    if (result === 'shop-closed') return this.shopStatus.showClosed();
    if (result instanceof RequestFailure) return this.dialogs.presentFailure(result.error);
    if (typeof result === 'object') {
      this.currentItem.update(item => item && { ...item, price: result.price });
      return this.dialogs.presentResult(this.labels.get('PICK_AND_DROP.price_changed'), 'warning');
    }
    this.fullTimes.reload();
    await this.dialogs.presentResult(slot_not_available, 'failure');
  }
}
