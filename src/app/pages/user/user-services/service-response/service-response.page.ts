/*
 * Collects text, images and a preferred time for one service and submits them as a pending
 * request. The service comes from the navigation state and is refreshed on opening and after each
 * failed submission. The template's inputs feed signals, from which a computed draft gathers the
 * content to send. Submitting validates first, then sends the draft over the bus, and either
 * leaves the page or keeps the form for another try.
 */
import { Component, computed, inject, linkedSignal, signal } from '@angular/core';
import type { WithId } from '#domain/cloud/values';
import { defaultSchedule, offeredDates, serviceBannerUrl, type Service } from '#domain/service/service';
import { MAX_REQUEST_CHARACTERS, MAX_REQUEST_IMAGES } from '#domain/service/service-request';
import { plainText } from '#domain/text/plain-text';
import { Bus } from '#app/bus/bus';
import {
  DeliverySlotComponent,
  type DeliveryTime,
} from '#app/components/order/delivery-slot/delivery-slot.component';
import { EmptyStateComponent } from '#app/components/ui/empty-state/empty-state.component';
import { findExcessLength } from '#app/components/ui/field-error/excess-length';
import { FieldErrorComponent, type FieldError } from '#app/components/ui/field-error/field-error.component';
import { ImageAttachmentsComponent } from '#app/components/ui/images/image-attachments.component';
import { ImagePreloaderDirective } from '#app/components/ui/images/image-preloader.directive';
import { PageHeaderComponent } from '#app/components/ui/page-header/page-header.component';
import { SafeHtmlPipe } from '#app/components/ui/rich-text/safe-html.pipe';
import { newId } from '#app/platform/cloud/new-id';
import { ServerClock } from '#app/platform/cloud/server-clock';
import { ConfigService } from '#app/platform/config/config.service';
import { IonButton, IonContent, IonFooter, IonIcon, IonToolbar, NavController } from '#app/platform/ionic';
import { IonCard, IonTextarea } from '#app/platform/ionic-lazy';
import { LabelService } from '#app/platform/labels/label.service';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { navigationState } from '#app/platform/navigation/navigation-state';
import { hasSameJson } from '#app/platform/signals/has-same-json';
import { Dialogs } from '#app/services/dialogs/dialogs';
import { ServicesFeatureService } from '#app/services/services-feature/services-feature.service';
import { ImagePicker } from '#app/services/shared/image-picker';

/** The form on which a customer requests a service, with photos and a preferred time. */
@Component({
  selector: 'app-service-response',
  imports: [
    DeliverySlotComponent,
    EmptyStateComponent,
    FieldErrorComponent,
    ImageAttachmentsComponent,
    ImagePreloaderDirective,
    IonButton,
    IonCard,
    IonContent,
    IonFooter,
    IonIcon,
    IonTextarea,
    IonToolbar,
    PageHeaderComponent,
    SafeHtmlPipe,
    TranslatePipe,
  ],
  templateUrl: './service-response.page.html',
  styleUrl: './service-response.page.css',
})
export default class ServiceResponsePage {
  private readonly bus = inject(Bus);
  private readonly clock = inject(ServerClock);
  private readonly dialogs = inject(Dialogs);
  private readonly labels = inject(LabelService);
  private readonly navigation = inject(NavController);
  private readonly picker = inject(ImagePicker);
  private readonly services = inject(ServicesFeatureService);
  private readonly timeZone = inject(ConfigService).environment.timeZone;

  protected readonly serviceData = signal(navigationState<'service-response'>()?.serviceData);
  /**
   * Compared by content, because a refresh brings a new object even if nothing changed. Without
   * this, each refresh would clear the chosen date and give the draft a new id.
   */
  protected readonly serviceSchedule = computed(() => this.serviceData()?.schedule ?? defaultSchedule, {
    equal: hasSameJson,
  });
  /**
   * Counts the days in the configured time zone, which may differ from that of the device.
   */
  protected readonly scheduledDates = computed(() =>
    offeredDates(this.serviceSchedule(), this.clock.now(), this.timeZone),
  );

  protected readonly response = signal('');
  /** Data URLs. */
  protected readonly responseImgs = signal<readonly string[]>([]);
  /** Cleared when the offered dates or times change. */
  protected readonly schedule = linkedSignal({
    source: this.serviceSchedule,
    // Returns an empty choice on purpose: a date picked under the old schedule may no longer be
    // offered under the new one.
    computation: (): DeliveryTime => ({}),
  });
  protected readonly error = signal<FieldError | undefined>(undefined);

  protected readonly bannerUrl = serviceBannerUrl;
  protected readonly maxImages = MAX_REQUEST_IMAGES;

  /** The id stays the same until the form is edited, so that a retry resumes the request instead of repeating it. */
  private readonly draft = computed(() => ({
    id: newId(),
    response: this.response(),
    schedule: { date: this.schedule().day ?? null, time: this.schedule().slot ?? null },
    images: this.responseImgs().map(url => ({ url })),
  }));
  /**
   * Guards against a second tap. It need not be a signal, as only submitResponse reads it.
   */
  private isSubmitting = false;

  constructor() {
    // Not awaited, so the form can be used at once with the copy from the navigation state.
    void this.refreshService();
  }

  protected openImageActionSheet(): Promise<void> {
    return this.picker.imageActionSheet(images => this.addImages(images));
  }

  /**
   * Goes by position rather than by URL, since the same image may have been picked twice. The
   * filter builds a new array, which the signal needs in order to notice the change.
   */
  protected removeImage(position: number): void {
    this.responseImgs.update(images => images.filter((_, index) => index !== position));
  }

  /** Another date keeps the chosen time. */
  protected selectTime({ day, slot }: DeliveryTime): void {
    // The day is taken as given, even if undefined, and only a missing slot falls back to the
    // previous one. After day A at slot 2, choosing day B alone gives day B at slot 2.
    this.schedule.update(previous => ({ day, slot: slot ?? previous.slot }));
    this.error.set(undefined);
  }

  protected async submitResponse(service: WithId<Service>): Promise<void> {
    // Runs before the check for a running submission, so the message under a field is brought up
    // to date by every tap.
    this.error.set(this.findError(service));
    if (this.error() || this.isSubmitting) return;
    // Has to be set before the first await, or a second tap could pass the check above while the
    // loading dialog is being presented.
    this.isSubmitting = true;
    await this.dialogs.presentLoading(0, this.texts.submitting_response);
    // Images travel as a separate argument and not within the request. The id comes from the
    // draft, so an unedited retry sends the same one, whereas responseAt is taken anew for each
    // attempt.
    const { images, ...draft } = this.draft();
    const { id: serviceId, name: serviceName } = service;
    const { succeeded, error } = await this.bus.request(
      'services-feature:submitResponse',
      { ...draft, serviceId, serviceName, responseAt: new Date(), status: 'Pending', attachments: [] },
      images,
    );
    // Released on both outcomes, so that the form can be sent again after a failure.
    this.isSubmitting = false;
    if (succeeded) return this.finish();
    // A failure may mean that the service has changed. If the refresh brings a different schedule,
    // the chosen date is cleared and the next attempt gets a new id.
    void this.refreshService();
    await this.dialogs.presentFailure(error, this.texts.service_request_submit_error_msg);
  }

  /** The shop may have changed or deleted the service since the page was opened, or since a banner link copied it. */
  private async refreshService(): Promise<void> {
    const id = this.serviceData()?.id;
    const current = id ? await this.services.getService(id) : undefined;
    // Null means that the service no longer exists and empties the signal, which removes the form.
    // Undefined means that there is no newer copy to use, and the present one stays.
    if (current !== undefined) this.serviceData.set(current ?? undefined);
  }

  /**
   * Returns the first problem only, in the order text, images, date. The schedule is read from the
   * signal, while the image rule comes from the service passed in.
   */
  private findError({ imageMandatory }: Service): FieldError | undefined {
    const { active, mandatory } = this.serviceSchedule();
    // The length is examined only if there is some text, as an empty response has a message of its
    // own.
    const textError = this.response()
      ? findExcessLength(this.labels, this.response(), MAX_REQUEST_CHARACTERS)
      : this.texts.provide_details_msg;
    if (textError) return { field: 'response', message: textError };
    if (imageMandatory && !this.responseImgs().length)
      return { field: 'images', message: this.texts.upload_images_msg };
    // A mandatory flag on an inactive schedule has no effect. Only the day is required here; a
    // missing time slot passes and is sent as null.
    if (active && mandatory && !this.schedule().day)
      return { field: 'schedule', message: this.texts.select_service_date };
    return undefined;
  }

  /** Keeps the images that fit, and says so if some do not. */
  private addImages(picked: readonly string[]): void {
    // A pick that is too large by itself is refused whole, leaving both the images and any shown
    // error as they were.
    if (picked.length > MAX_REQUEST_IMAGES)
      return void this.dialogs.presentAlert(plainText(this.texts.select_max_image_msg));
    const images = [...this.responseImgs(), ...picked];
    // Earlier images come first, so the cut falls on the newest. With a limit of 10, holding 6 and
    // picking 6 more keeps all the old ones and the first 4 of the new.
    this.responseImgs.set(images.slice(0, MAX_REQUEST_IMAGES));
    this.error.set(undefined);
    if (images.length > MAX_REQUEST_IMAGES) void this.dialogs.presentAlert(this.texts.max_image_upload_msg);
  }

  private async finish(): Promise<void> {
    // Emptying the form also invalidates the draft, so a later request cannot reuse the id of the
    // one just accepted.
    this.response.set('');
    this.responseImgs.set([]);
    await this.dialogs.presentFinalResult(this.texts.service_request_submitted_msg, 'success');
    // If there is no page to go back to, for instance after opening from a link, the list of
    // services becomes the root instead.
    if (!(await this.navigation.pop())) await this.navigation.navigateRoot('user-services');
  }

  private get texts() {
    return this.labels.labels.SERVICE_RESPONSE;
  }
}
