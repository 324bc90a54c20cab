import { Component, inject, signal } from '@angular/core';
import { MAX_ORDER_NOTE_LENGTH } from '#domain/order/status-transitions';
import { findExcessLength } from '#app/components/ui/field-error/excess-length';
import { FieldErrorComponent, type FieldError } from '#app/components/ui/field-error/field-error.component';
import { ModalHeaderComponent } from '#app/components/ui/modal-header/modal-header.component';
import { IonButton, IonContent, IonFooter, IonToolbar } from '#app/platform/ionic';
import { IonTextarea } from '#app/platform/ionic-lazy';
import { LabelService } from '#app/platform/labels/label.service';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { modalCloser } from '#app/platform/navigation/modal-closer';

/** A modal that asks a customer or staff why an order is cancelled, and returns the text as typed. */
@Component({
  selector: 'app-cancelled-reason',
  imports: [
    FieldErrorComponent,
    IonButton,
    IonContent,
    IonFooter,
    IonTextarea,
    IonToolbar,
    ModalHeaderComponent,
    TranslatePipe,
  ],
  template: `
    <app-modal-header [headerTxt]="'CANCELLED_REASON.header_text' | translate" />
    <ion-content class="ion-padding">
      <p>{{ 'CANCELLED_REASON.provide_reason' | translate }}</p>
      <ion-textarea
        fill="outline"
        [rows]="4"
        [attr.aria-label]="'ORDER_DETAILS.reason' | translate"
        [placeholder]="'CANCELLED_REASON.enter_reason' | translate"
        (ionInput)="reason = $event.detail.value ?? ''; error.set(undefined)"
      />
      <app-field-error field="reason" [error]="error()" />
    </ion-content>
    <ion-footer>
      <ion-toolbar>
        <ion-button expand="block" size="large" (click)="submit()">
          {{ 'CANCELLED_REASON.submit_btn' | translate }}
        </ion-button>
      </ion-toolbar>
    </ion-footer>
  `,
  styles: `
    p {
      margin-block: 0 var(--space-m);
    }
  `,
})
export default class CancelledReasonPage {
  private readonly closeModal = modalCloser();
  private readonly labels = inject(LabelService);

  protected readonly error = signal<FieldError | undefined>(undefined);
  protected reason = '';

  protected submit(): void {
    const message = this.reason
      ? findExcessLength(this.labels, this.reason, MAX_ORDER_NOTE_LENGTH)
      : this.labels.get('CANCELLED_REASON.provide_valid_reason');
    if (message) this.error.set({ field: 'reason', message });
    else void this.closeModal(this.reason);
  }
}
