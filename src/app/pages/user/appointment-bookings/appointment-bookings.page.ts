import { Component, inject } from '@angular/core';
import { AppointmentListComponent } from '#app/components/appointment/appointment-list.component';
import { PageHeaderComponent } from '#app/components/ui/page-header/page-header.component';
import { IonContent } from '#app/platform/ionic';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { AppointmentService } from '#app/services/appointment/appointment.service';

/** Lists the customer's own appointments. */
@Component({
  selector: 'app-appointment-bookings',
  imports: [AppointmentListComponent, IonContent, PageHeaderComponent, TranslatePipe],
  template: `
    <app-page-header menuBtn [headerTxt]="'APPOINTMENT_BOOKINGS.header_text' | translate" />
    <ion-content class="ion-padding">
      <app-appointment-list [loadPage]="loadPage" [known]="known" />
    </ion-content>
  `,
})
export default class AppointmentBookingsPage {
  private readonly appointmentService = inject(AppointmentService);

  protected readonly known = this.appointmentService.knownUserAppointments;
  protected readonly loadPage = this.appointmentService.getUserAppointments.bind(this.appointmentService);
}
