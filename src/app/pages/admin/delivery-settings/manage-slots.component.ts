import {
  afterRenderEffect,
  Component,
  computed,
  ElementRef,
  inject,
  input,
  linkedSignal,
  signal,
  viewChild,
} from '@angular/core';
import { form, submit } from '@angular/forms/signals';
import type { ManagedSlot } from '#domain/delivery/delivery-settings';
import { isSameSlot, isSlotClosed, mergeSlots, slotsDocumentId } from '#domain/delivery/delivery-slots';
import { deviceDay } from '#domain/time/shop-day';
import type { TimeSlot } from '#domain/time/time-slot';
import { Bus } from '#app/bus/bus';
import { ADMIN_KIT, AdminActions } from '#app/components/admin/index';
import { DayTimePipe } from '#app/components/ui/pipes/day-time.pipe';
import { ConfigService } from '#app/platform/config/config.service';
import { IonButton } from '#app/platform/ionic';
import { TimeFormat } from '#app/platform/labels/time-format';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';

/** Opens, closes and limits the time slots of one delivery day. Saved separately from the delivery settings. */
@Component({
  selector: 'app-manage-slots',
  imports: [ADMIN_KIT, DayTimePipe, IonButton, TranslatePipe],
  templateUrl: './manage-slots.component.html',
  styleUrl: './manage-slots.component.css',
})
export class ManageSlotsComponent {
  readonly dates = input.required<readonly Date[]>();
  readonly schedule = input.required<readonly TimeSlot[]>();

  private readonly actions = inject(AdminActions);
  private readonly bus = inject(Bus);
  private readonly format = inject(TimeFormat);
  private readonly timeZone = inject(ConfigService).environment.timeZone;
  private readonly updateButton = viewChild<unknown, ElementRef<HTMLElement>>('update', { read: ElementRef });

  protected readonly days = computed(() =>
    this.dates().map(date => ({
      id: slotsDocumentId(date, this.timeZone),
      name: this.format.date(deviceDay(date, this.timeZone), 'EEE, MMM d, yyyy'),
      date,
    })),
  );
  /** Cleared when the schedule changes, because the slots on screen would no longer match it. */
  protected readonly dayId = linkedSignal({ source: this.schedule, computation: () => '' });
  protected readonly day = computed(() => this.days().find(({ id }) => id === this.dayId()));
  protected readonly state = signal<'loading' | 'failed' | 'loaded'>('loading');
  protected readonly slots = form(signal<ManagedSlot[]>([]));
  private readonly storedSlots = signal<readonly ManagedSlot[]>([]);
  private loadedSlots: readonly ManagedSlot[] = [];
  /** Stored for this day, but no longer in the schedule. */
  private outdatedSlots: readonly ManagedSlot[] = [];

  constructor() {
    // The slots appear at the end of the page, usually below the visible part.
    afterRenderEffect(() => this.updateButton()?.nativeElement.scrollIntoView({ behavior: 'smooth' }));
  }

  protected async selectDate(dayId: string): Promise<void> {
    this.dayId.set(dayId);
    if (!dayId) return;
    this.state.set('loading');
    const { succeeded, result } = await this.bus.request('delivery-settings:getSlotsWithDate', dayId);
    if (dayId !== this.dayId()) return;
    if (succeeded) {
      const stored = result?.slots ?? [];
      this.storedSlots.set(stored);
      this.loadedSlots = mergeSlots(stored, this.schedule());
      this.outdatedSlots = stored.filter(slot => !this.loadedSlots.includes(slot));
      this.slots().reset(structuredClone([...this.loadedSlots]));
    }
    this.state.set(succeeded ? 'loaded' : 'failed');
  }

  /** Whether customers can choose a slot that nobody has limited yet. It starts switched off here, and an update closes it. */
  protected isOpenWithoutLimit(slot: TimeSlot): boolean {
    const slots = this.storedSlots();
    return !slots.some(stored => isSameSlot(stored, slot)) && !isSlotClosed(slot, { slots });
  }

  protected async updateSlot(date: Date): Promise<void> {
    await submit(this.slots, async () => {
      const slots = this.slots().value();
      const edits = [
        ...slots.map((slot, index) => [this.loadedSlots[index]!, slot] as const),
        ...this.outdatedSlots.map(slot => [slot, null] as const),
      ];
      const isSaved = await this.actions.send('delivery-settings:updateSlot', { date, edits });
      if (isSaved) {
        this.loadedSlots = slots;
        this.storedSlots.set(slots);
      }
      this.actions.report(isSaved, 'DELIVERY_SETTINGS.slot_data_saved_successfully');
      return undefined;
    });
  }
}
