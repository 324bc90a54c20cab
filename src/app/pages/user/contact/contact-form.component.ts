import { Component, inject, signal } from '@angular/core';
import {
  findInvalidField,
  MAX_CONTACT_CHARACTERS,
  type ContactField,
  type ContactForm,
} from '#domain/feedback/contact-request';
import { internationalNumber } from '#domain/user/phone-number';
import { findExcessLength } from '#app/components/ui/field-error/excess-length';
import { FieldErrorComponent, type FieldError } from '#app/components/ui/field-error/field-error.component';
import { Connectivity } from '#app/platform/cloud/connectivity';
import { Functions } from '#app/platform/cloud/functions';
import { newId } from '#app/platform/cloud/new-id';
import { ConfigService } from '#app/platform/config/config.service';
import { IonButton, IonSpinner } from '#app/platform/ionic';
import { IonInput, IonTextarea } from '#app/platform/ionic-lazy';
import type { LabelKey } from '#app/platform/labels/label-keys';
import { LabelService } from '#app/platform/labels/label.service';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { ErrorLog } from '#app/platform/log/error-log';

const BLANK_FORM: ContactForm = { name: '', phoneNo: '', email: '', reason: '' };

const errorLabels: Record<ContactField, LabelKey> = {
  name: 'CONTACT.invalid_name',
  phoneNo: 'CONTACT.invalid_phone_no',
  email: 'CONTACT.invalid_email',
  reason: 'CONTACT.invalid_details',
};

/** The form that sends a contact request. Guests can use it too. */
@Component({
  selector: 'app-contact-form',
  imports: [FieldErrorComponent, IonButton, IonInput, IonSpinner, IonTextarea, TranslatePipe],
  templateUrl: './contact-form.component.html',
  styles: `
    :host {
      --field-gap: var(--space-l);
      display: grid;
      gap: var(--space-l);
    }
    ion-button,
    p {
      margin: 0;
    }
    p {
      font-weight: 600;
      text-align: center;
    }
    .sent {
      color: var(--good);
    }
    .failed {
      color: var(--bad);
    }
  `,
})
export class ContactFormComponent {
  protected readonly lines = [
    { field: 'name', label: 'CONTACT.full_name', type: 'text', autocomplete: 'name' },
    { field: 'phoneNo', label: 'CONTACT.phone_no', type: 'tel', autocomplete: 'tel' },
    { field: 'email', label: 'CONTACT.email', type: 'email', autocomplete: 'email' },
  ] as const;
  protected readonly maxCharacters = MAX_CONTACT_CHARACTERS;
  protected readonly formData = signal(BLANK_FORM);
  protected readonly error = signal<FieldError<ContactField> | undefined>(undefined);
  protected readonly status = signal<'editing' | 'sending' | 'sent' | 'failed'>('editing');

  protected readonly connectivity = inject(Connectivity);
  private readonly config = inject(ConfigService);
  private readonly errors = inject(ErrorLog);
  private readonly functions = inject(Functions);
  private readonly labels = inject(LabelService);
  /** Changes with the text, so that a retry is stored once and a corrected message is not taken for a retry. */
  private requestId = newId();

  protected setField(field: ContactField, value: string | null | undefined): void {
    this.formData.update(form => ({ ...form, [field]: value ?? '' }));
    this.requestId = newId();
    if (this.error()?.field === field) this.error.set(undefined);
  }

  protected async onSubmit(): Promise<void> {
    if (this.status() === 'sending') return;
    const form = this.formData();
    const { defaultCountryCode, phoneLength } = this.config.environment;
    const field = findInvalidField(form, phoneLength);
    const message = field
      ? this.labels.get(errorLabels[field])
      : findExcessLength(this.labels, form.reason, MAX_CONTACT_CHARACTERS.reason);
    this.error.set(message ? { field: field ?? 'reason', message } : undefined);
    this.status.set(message ? 'editing' : 'sending');
    if (message) return;
    const phoneNo = internationalNumber(form.phoneNo, defaultCountryCode);
    const request = { ...form, id: this.requestId, phoneNo };
    const isSent = await this.errors.succeeds('contact-page:onSubmit', () =>
      this.functions.call('contact-sendRequest', request),
    );
    this.status.set(isSent ? 'sent' : 'failed');
    if (isSent) this.formData.set(BLANK_FORM);
  }
}
