/*
 * Runs the same check on several forms: a text that is too long stays whole, gets an error beside
 * its field and is not sent. Each row names the page, and where needed the navigation state it
 * opens with and a function that fills in its other fields.
 */
import type { Type } from '@angular/core';
import { openScreen, type ScreenOptions } from '../testing/open-screen.ts';
import CancelledReasonPage from '../shared/cancelled-reason/cancelled-reason.page.ts';
import CustomPaymentOptionPage from './custom-payment-option/custom-payment-option.page.ts';
import { ContactFormComponent } from './contact/contact-form.component.ts';
import RateOrderPage from './rating/rate-order/rate-order.page.ts';
import UserFeedbackPage from './user-feedback/user-feedback.page.ts';
import ServiceResponsePage from './user-services/service-response/service-response.page.ts';

type Screen = Awaited<ReturnType<typeof openScreen>>;

/**
 * Finds the fields by their order in the contact form, so moving one there breaks this. With these
 * filled in, the long text is what holds the request back.
 */
const fillIn = async ({ type }: Screen) => {
  await type('ion-input:nth-of-type(1)', 'Asha');
  await type('ion-input:nth-of-type(2)', '9876543210');
  await type('ion-input:nth-of-type(3)', 'asha@example.com');
};

it.each<[string, Type<unknown>, options?: ScreenOptions, fillInOthers?: (screen: Screen) => Promise<void>]>([
  ['cancellation reason', CancelledReasonPage],
  ['review', RateOrderPage],
  ['feedback', UserFeedbackPage],
  ['contact request', ContactFormComponent, {}, fillIn],
  ['service request', ServiceResponsePage, { state: { serviceData: { name: 'Cleaning' } } }],
  [
    'payment proof',
    CustomPaymentOptionPage,
    { state: { order: { partialPayment: {} }, customOption: { name: 'Bank transfer' } } },
  ],
])(
  'says that the text of a %s is too long, instead of cutting or sending it',
  async (_, page, options, fill) => {
    const screen = await openScreen(page, options);
    await fill?.(screen);
    // With a maximum length, the field itself would cut the text without telling the user.
    expect(screen.find<HTMLIonTextareaElement>('ion-textarea').maxlength).toBeUndefined();
    await screen.type('ion-textarea', 'x'.repeat(5001));
    // Forgets what the page published while it opened, so that the last check covers only the
    // button press.
    screen.published.mockClear();
    await screen.press('ion-button[expand=block]');
    expect(screen.find('ion-textarea + app-field-error').textContent).toBe('ADMIN_KIT.max_length');
    expect(screen.published).not.toHaveBeenCalled();
  },
);
