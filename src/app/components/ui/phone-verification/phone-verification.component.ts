import { Component, input } from '@angular/core';
import type { PhoneVerification } from '#domain/user/verified-phone';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { StatusChipComponent } from '../status-chip/status-chip.component.ts';

/**
 * Warns staff of a phone number that its user has only entered. It belongs wherever they read a customer's number or call it:
 * `<app-phone-verification [record]="user" [phoneNo]="user.phoneNo" />`.
 */
@Component({
  selector: 'app-phone-verification',
  imports: [StatusChipComponent, TranslatePipe],
  template: `
    @if (phoneNo() && !record().isPhoneVerified) {
      &ngsp;
      <app-status-chip tone="warn">{{ 'SHARED.number_not_verified' | translate }}</app-status-chip>
    }
  `,
  styles: `
    :host {
      display: contents;
    }
  `,
})
export class PhoneVerificationComponent {
  readonly record = input.required<PhoneVerification>();
  readonly phoneNo = input.required<string | undefined>();
}
