import { Component, inject, input, model } from '@angular/core';
import { nationalNumber } from '#domain/user/phone-number';
import { ConfigService } from '#app/platform/config/config.service';
import { IonInput } from '#app/platform/ionic-lazy';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';

/** The field for a phone number, which is typed without the country code beside it. */
@Component({
  selector: 'app-phone-number',
  imports: [IonInput, TranslatePipe],
  template: `
    <ion-input
      #field
      type="tel"
      name="phone"
      autocomplete="tel"
      fill="outline"
      labelPlacement="stacked"
      [readonly]="isReadonly()"
      [value]="phoneNo()"
      (ionInput)="typePhoneNo(field)"
    >
      <span slot="label" class="sentence-case">{{ 'HOME.phone_number' | translate }}</span>
      <bdi [slot]="countryCodeSlot">{{ config.environment.defaultCountryCode }}</bdi>
    </ion-input>
  `,
  styles: `
    /* Keeps the number next to its country code in right-to-left layouts too. */
    ion-input {
      text-align: left;
    }
    bdi {
      margin-inline: 0 var(--page-margin);
    }
  `,
})
export class PhoneNumberComponent {
  readonly phoneNo = model('');
  readonly isReadonly = input(false);

  protected readonly config = inject(ConfigService);
  /** The country code is always on the left, because phone numbers read left to right in every language. */
  protected readonly countryCodeSlot = document.documentElement.dir === 'rtl' ? 'end' : 'start';

  protected typePhoneNo(field: IonInput): void {
    const { defaultCountryCode, phoneLength } = this.config.environment;
    this.phoneNo.set(nationalNumber(String(field.value), defaultCountryCode, phoneLength));
    field.value = this.phoneNo(); // the binding misses input that was filtered out
  }
}
