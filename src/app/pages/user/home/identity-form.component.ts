import { Component, computed, inject, input, linkedSignal, type OnInit, signal } from '@angular/core';
import { ControlContainer, FormsModule, NgForm } from '@angular/forms';
import type { LoginPopupSettings } from '#domain/settings/store-settings';
import { isEmailAddress } from '#domain/user/email-address';
import { isNationalNumber } from '#domain/user/phone-number';
import { defaultUserName } from '#domain/user/user';
import { DateFieldComponent } from '#app/components/ui/date-field/date-field.component';
import { type FieldError, FieldErrorComponent } from '#app/components/ui/field-error/field-error.component';
import { ConfigService } from '#app/platform/config/config.service';
import { IonInput } from '#app/platform/ionic-lazy';
import { LabelService } from '#app/platform/labels/label.service';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { UserService } from '#app/services/user/user.service';
import { PhoneNumberComponent } from './phone-number.component.ts';

/** The fields for a user's name and other details. The page has the button that saves them. */
@Component({
  selector: 'app-identity-form',
  imports: [
    DateFieldComponent,
    FieldErrorComponent,
    FormsModule,
    IonInput,
    PhoneNumberComponent,
    TranslatePipe,
  ],
  // The fields belong to the page's form.
  viewProviders: [{ provide: ControlContainer, useExisting: NgForm }],
  templateUrl: './identity-form.component.html',
  // The form also spaces them.
  styles: ':host { display: contents; }',
})
export class IdentityFormComponent implements OnInit {
  /** The details as they are stored. */
  readonly userName = input('');
  readonly userEmail = input('');
  readonly phoneNo = input('');
  readonly birthday = input('');
  /** The user whose other details are stored already. A new user has none. */
  readonly userId = input<string>();
  readonly loginPopupSettings = input.required<LoginPopupSettings>();
  readonly isBusy = input(false);

  private readonly storedName = computed(() => (this.userName() === defaultUserName ? '' : this.userName()));
  /** Shows the name field regardless of the settings, because the form cannot be completed without a name. */
  protected readonly isNameMissing = computed(() => !this.storedName());
  protected readonly isPhoneNoMissing = computed(() => !this.phoneNo());

  protected readonly typedName = linkedSignal(() => this.storedName());
  protected readonly typedEmail = linkedSignal(() => this.userEmail());
  protected readonly typedPhoneNo = linkedSignal(() => this.phoneNo());
  protected readonly chosenBirthday = linkedSignal(() => this.birthday());
  /** A field of a known user is undefined until it has loaded or is typed. Saving then leaves what is stored. */
  private readonly initialText = () => (this.userId() === undefined ? '' : undefined);
  protected readonly userGst = linkedSignal<string | undefined>(this.initialText);
  protected readonly customInput = linkedSignal<string | undefined>(this.initialText);

  protected readonly error = signal<FieldError | undefined>(undefined);
  protected readonly maxDate = new Date().toISOString();
  protected readonly taxType = inject(ConfigService).environment.taxType || 'GST';

  readonly isComplete = computed(
    () =>
      !!this.typedName().trim() &&
      (!this.isPhoneNoMissing() ||
        isNationalNumber(this.typedPhoneNo(), this.config.environment.phoneLength)),
  );

  private readonly config = inject(ConfigService);
  private readonly labels = inject(LabelService);
  private readonly users = inject(UserService);

  ngOnInit(): void {
    if (this.userId() !== undefined) void this.loadOptionalFields(this.userId()!);
  }

  /** Loads the fields that have no input, so that saving does not clear them. */
  private async loadOptionalFields(userId: string): Promise<void> {
    const { customerGstNo = '', customInput = '' } = (await this.users.getUserDetails(userId)) ?? {};
    this.userGst.update(typed => typed ?? customerGstNo);
    this.customInput.update(typed => typed ?? customInput);
  }

  /** Returns the details to save, or shows which one is invalid. */
  validate() {
    const userEmail = this.typedEmail();
    const isValid = !userEmail || isEmailAddress(userEmail);
    const message = this.labels.labels.HOME.please_enter_email_address;
    this.error.set(isValid ? undefined : { field: 'email', message });
    if (!isValid) return undefined;
    return {
      userName: this.typedName(),
      userEmail,
      phoneNo: this.typedPhoneNo(),
      birthday: this.chosenBirthday(),
      userGst: this.userGst(),
      customInput: this.customInput(),
    };
  }
}
