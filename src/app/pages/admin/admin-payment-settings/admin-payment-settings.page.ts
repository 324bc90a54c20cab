import { Component, inject } from '@angular/core';
import { screenBus } from '#app/bus/screen-bus';
import { ADMIN_KIT, AdminActions, Editor } from '#app/components/admin/index';
import { ConfigService } from '#app/platform/config/config.service';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { paymentDefaults, paymentRules, toForm, toRecord, type PaymentDocuments } from './payment-form.ts';

/** Order limits, tax numbers, cash on delivery, Razorpay and manual UPI payments. */
@Component({
  selector: 'app-admin-payment-settings',
  imports: [ADMIN_KIT, TranslatePipe],
  templateUrl: './admin-payment-settings.page.html',
})
export default class AdminPaymentSettingsPage {
  private readonly actions = inject(AdminActions);
  private readonly bus = screenBus('admin-payemnt-settings-page');

  protected readonly taxType = inject(ConfigService).environment.taxType;
  protected readonly editor = new Editor({
    defaults: paymentDefaults,
    rules: paymentRules,
    save: (changes, _, loaded) =>
      this.actions.send('admin-settings:savePaymentSettingsData', toRecord(changes, loaded)),
    savedText: 'ADMIN_PAYMENT_SETTINGS.data_saved_successfully',
  });

  constructor() {
    // The form covers all three documents, so the form opens only when each has arrived.
    const documents: PaymentDocuments = {};
    const receive = (document: PaymentDocuments) => {
      Object.assign(documents, document);
      if (Object.keys(documents).length === 3) this.editor.loadSettings(toForm(documents));
    };
    this.bus.on('admin-settings:publishPaymentInfoData', info => receive({ info }));
    this.bus.on('admin-settings:publishRazorPayData', razorpay => receive({ razorpay }));
    this.bus.on('admin-settings:publishPaytmData', paytm => receive({ paytm }));
    this.load();
  }

  protected load(): void {
    this.bus.publish('admin-settings:getPaymentInfoData');
    this.bus.publish('admin-settings:getRazorPayData');
    this.bus.publish('admin-settings:getPaytmData');
  }
}
