import {
  afterNextRender,
  Component,
  ElementRef,
  inject,
  input,
  output,
  signal,
  type OnInit,
} from '@angular/core';
import type { Appointment } from '#domain/appointment/appointment';
import { bookedDay } from '#domain/appointment/bookable-days';
import type { AppointmentObstacle } from '#domain/appointment/closed-time';
import type { WithId } from '#domain/cloud/values';
import { CurrencyPipe } from '#app/components/ui/price/currency.pipe';
import { Connectivity } from '#app/platform/cloud/connectivity';
import { IonButton } from '#app/platform/ionic';
import { IonCard } from '#app/platform/ionic-lazy';
import type { LabelKey } from '#app/platform/labels/label-keys';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { APPOINTMENTS_PAGE_SIZE } from '#app/services/appointment/appointment.service';
import { EmptyStateComponent } from '../ui/empty-state/empty-state.component.ts';
import { LoadMoreComponent, type ListEnd } from '../ui/load-more/load-more.component.ts';
import { LoadingStateComponent } from '../ui/loading-state/loading-state.component.ts';
import { DayTimePipe } from '../ui/pipes/day-time.pipe.ts';
import { IsolatePipe } from '../ui/pipes/isolate.pipe.ts';
import { LocalDatePipe } from '../ui/pipes/local-date.pipe.ts';
import { StatusChipComponent } from '../ui/status-chip/status-chip.component.ts';

type Row = WithId<Appointment>;

const obstacleLabels: Record<AppointmentObstacle, LabelKey> = {
  closed: 'SHARED.planned_time_closed',
  vendorInactive: 'ADMIN_ORDERS.vendor_inactive',
};

/** The booking cards of customers and staff. Further pages load on scrolling. */
@Component({
  selector: 'app-appointment-list',
  imports: [
    CurrencyPipe,
    DayTimePipe,
    EmptyStateComponent,
    IonButton,
    IonCard,
    IsolatePipe,
    LoadMoreComponent,
    LoadingStateComponent,
    LocalDatePipe,
    StatusChipComponent,
    TranslatePipe,
  ],
  templateUrl: './appointment-list.component.html',
  styleUrl: './appointment-list.component.css',
})
export class AppointmentListComponent implements OnInit {
  /** Loads the page after `last`. Resolves to undefined after a failure. */
  readonly loadPage = input.required<(last?: Row) => Promise<Row[] | undefined>>();
  /** Shown until the first page has loaded. */
  readonly known = input<readonly Row[]>();
  /** For staff: shows the customer and the reject button. Resolves to whether the booking was rejected. */
  readonly reject = input<(id: string) => Promise<boolean>>();
  /** Whether the customer's name opens their chat. */
  readonly canChat = input(false);
  readonly chatOpened = output<string>();
  /** Marks the appointments about which staff have to talk to the customer. Resolves to undefined after a failure. */
  readonly findObstacles =
    input<(rows: readonly Row[]) => Promise<ReadonlyMap<string, AppointmentObstacle> | undefined>>();

  /** Undefined while loading. */
  protected readonly appointments = signal<readonly Row[] | undefined>(undefined);
  protected readonly obstacles = signal<ReadonlyMap<string, AppointmentObstacle>>(new Map());
  protected readonly obstacleLabels = obstacleLabels;
  protected readonly bookedDay = bookedDay;
  protected readonly end = signal<ListEnd>('more');
  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private request: Promise<Row[] | undefined> | undefined;
  /** The row that the last requested page follows. */
  private last: Row | undefined;
  private readonly hasFailedToMark = signal(false);

  constructor() {
    inject(Connectivity).retryFailed(this.hasFailedToMark, () => this.markObstacles());
    // Ionic keeps the page while the customer books another appointment, or staff reject one.
    afterNextRender(() => {
      const page = this.host.closest('.ion-page');
      const reload = () => void this.load();
      page?.addEventListener('ionViewWillLeave', () =>
        page.addEventListener('ionViewWillEnter', reload, { once: true }),
      );
    });
  }

  ngOnInit(): void {
    this.appointments.set(this.known());
    void this.load();
  }

  protected async loadMore(): Promise<void> {
    if (!this.request) await this.load(this.end() === 'failure' ? this.last : this.appointments()?.at(-1));
  }

  /** Loads the page that follows `last`. Without it, the newest appointments replace those that are shown. */
  private async load(last?: Row): Promise<void> {
    this.end.set('more');
    this.last = last;
    const request = this.loadPage()(last);
    this.request = request;
    const page = await request;
    if (this.request !== request) return;
    this.request = undefined;
    // Without a connection, the bookings stay on the screen.
    if (!page) return this.end.set('failure');
    this.appointments.update((current = []) => [...(last ? current : []), ...page]);
    if (page.length < APPOINTMENTS_PAGE_SIZE) this.end.set('nothing');
    await this.markObstacles();
  }

  private async markObstacles(): Promise<void> {
    const find = this.findObstacles();
    const rows = this.appointments();
    if (!find || !rows) return;
    const obstacles = await find(rows);
    // More rows may have been loaded meanwhile, and are being checked.
    if (this.appointments()?.length !== rows.length) return;
    this.hasFailedToMark.set(!obstacles);
    if (obstacles) this.obstacles.set(obstacles);
  }

  protected async rejectAppointment(id: string): Promise<void> {
    if (!(await this.reject()?.(id))) return;
    this.appointments.update(rows =>
      rows?.map(row => (row.id === id ? { ...row, status: 'rejected' } : row)),
    );
  }
}
