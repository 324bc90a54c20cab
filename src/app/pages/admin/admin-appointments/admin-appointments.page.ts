import { Component, inject } from '@angular/core';
import { ADMIN_KIT } from '#app/components/admin/index';
import { AppointmentListComponent } from '#app/components/appointment/appointment-list.component';
import { LabelService } from '#app/platform/labels/label.service';
import { AppointmentService } from '#app/services/appointment/appointment.service';
import { SharedService } from '#app/services/shared/shared.service';

/** Lists the appointments of all customers and vendors. Rejecting one frees its place in the slot. */
@Component({
  selector: 'app-admin-appointments',
  imports: [ADMIN_KIT, AppointmentListComponent],
  template: `
    <app-admin-page menu heading="ADMIN_APPOINTMENTS.header_text">
      <app-appointment-list [loadPage]="loadPage" [reject]="reject" />
    </app-admin-page>
  `,
})
export default class AdminAppointmentsPage {
  private readonly appointmentService = inject(AppointmentService);
  private readonly labels = inject(LabelService);
  private readonly shared = inject(SharedService);

  protected readonly loadPage = this.appointmentService.getAllAppointments.bind(this.appointmentService);

  protected readonly reject = async (id: string): Promise<boolean> => {
    await this.shared.presentLoading();
    const isRejected = await this.appointmentService.rejectAppointment(id);
    void (isRejected
      ? this.shared.presentSuccess(this.labels.labels.ADMIN_APPOINTMENTS.appointment_rejected)
      : this.shared.presentFailure());
    return isRejected;
  };
}
