/*
 * Asks for an amount and a target balance, then requests the credit over the bus. The editor
 * checks the form and runs `save`, which keeps the reply's confirmation in a field. `returnTo`
 * then closes the modal with that text, so the page that opened it can show it.
 */
import { Component, inject, input } from '@angular/core';
import { max, min, required } from '@angular/forms/signals';
import { smallestAmount } from '#domain/pricing/round-money';
import { MAX_ADJUSTMENT_AMOUNT } from '#domain/wallet/wallet-transaction';
import { Bus } from '#app/bus/bus';
import { ADMIN_KIT, Editor } from '#app/components/admin/index';
import { LabelService } from '#app/platform/labels/label.service';
import { modalCloser } from '#app/platform/navigation/modal-closer';

/** Modal that credits a user's balance or cashback. Its result is the confirmation to show. */
@Component({
  selector: 'app-add-money',
  imports: [ADMIN_KIT],
  template: `
    <app-admin-page modal heading="ADMIN_ALLUSERS_DETAILS.add_money">
      <app-section>
        <app-select-field
          label="ADMIN_ALLUSERS_DETAILS.add_money_in"
          [options]="balances"
          [formField]="editor.form.type"
        />
        <app-number-field
          money
          label="ADMIN_ALLUSERS_DETAILS.enter_amount"
          [formField]="editor.form.amount"
        />
      </app-section>
      <app-save-bar saveLabel="ADMIN_ALLUSERS_DETAILS.add" [editor]="editor" />
    </app-admin-page>
  `,
})
export default class AddMoneyPage {
  /**
   * A required input cannot be read while the class is being constructed, so it is read inside
   * `save`.
   */
  readonly uid = input.required<string>();

  private readonly bus = inject(Bus);
  private readonly close = modalCloser();
  private readonly texts = inject(LabelService).labels.ADMIN_ALLUSERS_DETAILS;
  /**
   * Stays undefined until a request has returned a result, so closing without saving yields no
   * message.
   */
  private confirmation: string | undefined;

  /**
   * The ids are the values that the request expects as its type, so they must not be translated or
   * renamed on their own.
   */
  protected readonly balances = [
    { id: 'wallet', name: this.texts.wallet },
    { id: 'cashback', name: this.texts.cashback },
  ];
  protected readonly editor = new Editor({
    defaults: { type: 'wallet', amount: null as number | null },
    // The amount starts as null, and the required rule is what the `amount!` in `save` relies on.
    rules: form => {
      const message = 'ADMIN_ALLUSERS_DETAILS.please_enter_valid_amount';
      required(form.type);
      required(form.amount, { message });
      min(form.amount, smallestAmount(), { message });
      max(form.amount, MAX_ADJUSTMENT_AMOUNT);
    },
    save: async (_changes, { amount, type }) => {
      // The reply carries a result or an error. Without an error `save` returns true, and
      // otherwise it hands the error to the editor.
      const { result, error } = await this.bus.request(
        'wallet:addMoneyToSingleUserWallet',
        amount!,
        this.uid(),
        type as 'wallet' | 'cashback',
      );
      this.confirmation = result;
      return error ?? true;
    },
    savedText: '',
    failedText: 'WALLET_SERVICE.problem_in_adding_money',
    // Reads the field at closing time. Passing its value any earlier would give undefined.
    returnTo: () => this.close(this.confirmation),
  });

  /**
   * There is no stored record to edit, so the editor is loaded with its defaults.
   */
  constructor() {
    this.editor.load();
  }
}
