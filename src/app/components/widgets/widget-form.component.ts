import { Component, computed, inject, input, signal, type OnInit } from '@angular/core';
import {
  findFailedCheck,
  isSupportedInput,
  maxAnswerLength,
  type FormAnswer,
} from '#domain/page/form-answer';
import type { FormInput, Widget } from '#domain/page/widget';
import { screenBus } from '#app/bus/screen-bus';
import { newId } from '#app/platform/cloud/new-id';
import { IonButton, IonSpinner, NavController } from '#app/platform/ionic';
import { LabelService } from '#app/platform/labels/label.service';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { SignInGate } from '#app/services/auth/sign-in-gate';
import { Dialogs } from '#app/services/dialogs/dialogs';
import { FormSubmissions } from '#app/services/widgets/form-submissions';
import { FieldErrorComponent, type FieldError } from '../ui/field-error/field-error.component.ts';
import { ImagePreloaderDirective } from '../ui/images/image-preloader.directive.ts';
import { FormInputComponent } from './form-input.component.ts';

type Status = Awaited<ReturnType<FormSubmissions['checkFormAlreadySubmitted']>>;

/** A questionnaire that the shop has put on a page. */
@Component({
  selector: 'app-widget-form',
  imports: [
    FieldErrorComponent,
    FormInputComponent,
    ImagePreloaderDirective,
    IonButton,
    IonSpinner,
    TranslatePipe,
  ],
  templateUrl: './widget-form.component.html',
  styleUrls: ['./card.css', './widget-form.component.css'],
})
export class WidgetFormComponent implements OnInit {
  readonly widgetID = input.required<string>();
  readonly widget = input.required<Widget>();
  /**
   * A form returns to the home tab once it is submitted or cannot be filled in. An embedded one shows a note instead,
   * because the rest of its page must stay reachable.
   */
  readonly embedded = input(false);

  private readonly dialogs = inject(Dialogs);
  protected readonly signInGate = inject(SignInGate);
  private readonly labels = inject(LabelService);
  private readonly navigation = inject(NavController);
  private readonly submissions = inject(FormSubmissions);

  protected readonly inputs = computed(() => this.widget().inputs?.filter(isSupportedInput) ?? []);
  protected readonly bannerUrl = computed(() => this.widget().banner?.mob || this.widget().banner?.url);
  protected readonly status = signal<Status | undefined>(undefined);
  protected readonly error = signal<FieldError | undefined>(undefined);

  private readonly answers = signal<ReadonlyMap<string, FormAnswer>>(new Map());
  /** Stays the same until an answer changes, so that a retry after a lost response submits the form only once. */
  private readonly submissionId = computed(() => this.answers() && newId());
  private readonly isSubmitted = signal(false);
  private isSending = false;
  /** Empty for a guest. */
  private uid: string | undefined;

  constructor() {
    // The home tab outlives a sign-in or sign-out, and must not show one user's answers to the next.
    screenBus('widget-form').on('auth:roleOnAuthState', () => this.embedded() && this.checkUser());
  }

  ngOnInit(): void {
    void this.checkUser();
  }

  protected answerTo({ name }: FormInput): FormAnswer {
    const answer = this.answers().get(name);
    return answer === undefined ? '' : answer;
  }

  protected setAnswer({ name }: FormInput, answer: FormAnswer): void {
    this.answers.update(answers => new Map(answers).set(name, answer));
    if (this.error()?.field === name) this.error.set(undefined);
  }

  protected isValid(field: FormInput): boolean {
    return !this.isSubmitted() || !findFailedCheck(field, this.answerTo(field));
  }

  protected resetForm(): void {
    this.answers.set(new Map(this.inputs().map(({ name }) => [name, null])));
    this.isSubmitted.set(false);
    this.error.set(undefined);
  }

  protected async onSubmit(): Promise<void> {
    this.isSubmitted.set(true);
    this.error.set(this.findError());
    if (this.error() || this.isSending) return;

    this.isSending = true;
    await this.dialogs.presentLoading();
    const isStored = await this.submissions.submitForm({
      id: this.submissionId(),
      formData: Object.fromEntries(this.inputs().map(field => [field.name, this.answerTo(field)])),
      widgetId: this.widgetID(),
      userId: this.uid ?? '',
      createdAt: new Date(),
    });
    // The server refuses a form that the user has submitted meanwhile, on another device or page.
    const isRepeated = !isStored && (await this.readStatus()) === 'submitted';
    this.isSending = false;

    const texts = this.labels.labels.CO_WIDGET_FORM;
    if (!isStored && !isRepeated)
      return this.dialogs.presentResult(texts.issue_in_submitting_form, 'failure');
    this.resetForm();
    if (!this.widget().multipleSubmissions) this.status.set('submitted');
    await (isStored
      ? this.dialogs.presentResult(texts.submitted_msg, 'success')
      : this.dialogs.presentResult(texts.already_submitted, 'warning'));
    if (!this.embedded()) await this.navigation.navigateRoot('tabs');
  }

  /** Says why the form cannot be filled in. */
  protected explain(status: Exclude<Status, 'not_submitted'>): string {
    const { SHARED, CO_WIDGET_FORM } = this.labels.labels;
    return {
      error: SHARED.some_issue_msg,
      submitted: CO_WIDGET_FORM.already_submitted,
      no_login: CO_WIDGET_FORM.login_to_continue,
    }[status];
  }

  protected retry(): void {
    this.status.set(undefined);
    void this.checkUser();
  }

  private async checkUser(): Promise<void> {
    const uid = (await this.signInGate.getStorageUid()) ?? '';
    if (this.uid !== undefined && uid !== this.uid) this.resetForm();
    this.uid = uid;
    const status = await this.readStatus();
    await this.labels.intializeSubscriptions(); // a link can open the page before the labels have loaded
    this.status.set(status);
    if (status === 'not_submitted' || this.embedded()) return;
    void this.dialogs.presentAlert(this.explain(status));
    await this.navigation.navigateRoot('tabs');
  }

  private readStatus(): Promise<Status> {
    return this.submissions.checkFormAlreadySubmitted(this.widgetID(), this.widget().multipleSubmissions);
  }

  private findError(): FieldError | undefined {
    const { SHARED, PROFILE } = this.labels.labels;
    for (const field of this.inputs()) {
      const messages = {
        required: SHARED.please_fill_all_the_details,
        length: this.labels.get('ADMIN_KIT.max_length', { maxLength: maxAnswerLength(field) }),
        email: PROFILE.enter_valid_email,
      };
      const check = findFailedCheck(field, this.answerTo(field));
      if (check) return { field: field.name, message: messages[check] };
    }
    return undefined;
  }
}
