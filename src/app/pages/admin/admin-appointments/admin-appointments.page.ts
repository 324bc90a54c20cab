import { Component, inject, signal } from '@angular/core';
import { chatPermissions } from '#domain/user/manager-permissions';
import { ADMIN_KIT } from '#app/components/admin/index';
import { AppointmentListComponent } from '#app/components/appointment/appointment-list.component';
import { NavController } from '#app/platform/ionic';
import { LabelService } from '#app/platform/labels/label.service';
import { AppointmentService } from '#app/services/appointment/appointment.service';
import { Dialogs } from '#app/services/dialogs/dialogs';
import { ManagerAccess } from '#app/services/shared/manager-access';

/** Lists the appointments of all customers and vendors. Rejecting one frees its place in the slot. */
@Component({
  selector: 'app-admin-appointments',
  imports: [ADMIN_KIT, AppointmentListComponent],
  template: `
    <app-admin-page menu heading="ADMIN_APPOINTMENTS.header_text">
      <app-appointment-list
        [loadPage]="loadPage"
        [reject]="reject"
        [findObstacles]="findObstacles"
        [canChat]="canChat()"
        (chatOpened)="openChat($event)"
      />
    </app-admin-page>
  `,
})
export default class AdminAppointmentsPage {
  private readonly appointmentService = inject(AppointmentService);
  private readonly dialogs = inject(Dialogs);
  private readonly labels = inject(LabelService);
  private readonly navigation = inject(NavController);

  protected readonly canChat = signal(false);

  protected readonly loadPage = this.appointmentService.getAllAppointments.bind(this.appointmentService);
  protected readonly findObstacles = this.appointmentService.findObstacles.bind(this.appointmentService);

  constructor() {
    void inject(ManagerAccess)
      .hasPermission(...chatPermissions)
      .then(canChat => this.canChat.set(canChat));
  }

  protected openChat(userId: string): void {
    void this.navigation.navigateForward('admin-chat', { state: { userId } });
  }

  protected readonly reject = async (id: string): Promise<boolean> => {
    await this.dialogs.presentLoading();
    const isRejected = await this.appointmentService.rejectAppointment(id);
    void (isRejected
      ? this.dialogs.presentSuccess(this.labels.labels.ADMIN_APPOINTMENTS.appointment_rejected)
      : this.dialogs.presentFailure());
    return isRejected;
  };
}
