/*
 * Asks for an amount and a message, then requests the debit over the bus. The rules tie the amount
 * to the balance given by the page that opens the modal. After a successful `save` the editor
 * calls `returnTo`, which closes the modal with the confirmation that `save` stored.
 */
import { Component, inject, input } from '@angular/core';
import { max, maxLength, min, pattern, required } from '@angular/forms/signals';
import { smallestAmount } from '#domain/pricing/round-money';
import { MAX_ADJUSTMENT_MESSAGE_CHARACTERS } from '#domain/wallet/wallet-transaction';
import { Bus } from '#app/bus/bus';
import { ADMIN_KIT, Editor } from '#app/components/admin/index';
import { modalCloser } from '#app/platform/navigation/modal-closer';

/** Modal that debits a user's balance, with a message for the user. Its result is the confirmation to show. */
@Component({
  selector: 'app-charge-user',
  imports: [ADMIN_KIT],
  template: `
    <app-admin-page modal heading="ADMIN_ALLUSERS_DETAILS.charge_user">
      <app-section>
        <app-number-field
          money
          label="ADMIN_ALLUSERS_DETAILS.enter_amount"
          [formField]="editor.form.amount"
        />
        <app-text-field label="ADMIN_ALLUSERS_DETAILS.enter_message" [formField]="editor.form.msg" />
      </app-section>
      <app-save-bar saveLabel="ADMIN_ALLUSERS_DETAILS.charge" [editor]="editor" />
    </app-admin-page>
  `,
})
export default class ChargeUserPage {
  readonly uid = input.required<string>();
  /** Without the cashback, which cannot be charged. */
  readonly balance = input(0);

  private readonly bus = inject(Bus);
  private readonly close = modalCloser();
  /**
   * Undefined unless a request returned a result, which is how the opening page tells a charge
   * from a cancel.
   */
  private confirmation: string | undefined;

  protected readonly editor = new Editor({
    defaults: { amount: null as number | null, msg: '' },
    rules: form => {
      const invalidAmount = { message: 'ADMIN_ALLUSERS_DETAILS.please_enter_valid_amount' };
      const missingMessage = { message: 'ADMIN_ALLUSERS_DETAILS.please_enter_message' };
      required(form.amount, invalidAmount);
      min(form.amount, smallestAmount(), invalidAmount);
      // Passed as a function because the input is not yet set when the editor is created. Reading
      // it here directly would fix the limit at the default of 0. With a balance of 50, an amount
      // of 50 is accepted and 51 is not.
      max(form.amount, () => this.balance(), { message: 'ADMIN_ALLUSERS_DETAILS.not_enough_balance' });
      required(form.msg, missingMessage);
      // The required rule accepts a message of spaces, so this asks for at least one visible
      // character. Both share one text, as the user has to do the same thing.
      pattern(form.msg, /\S/, missingMessage);
      maxLength(form.msg, MAX_ADJUSTMENT_MESSAGE_CHARACTERS);
    },
    save: async (_changes, { amount, msg }) => {
      // The amount cannot be null once the required rule has passed, which `amount!` relies on.
      const { result, error } = await this.bus.request(
        'wallet:chargeUser',
        { amount: amount!, msg },
        this.uid(),
      );
      this.confirmation = result;
      // An error goes back to the editor as the outcome, and a reply without one counts as
      // success.
      return error ?? true;
    },
    savedText: '',
    failedText: 'WALLET_SERVICE.problem_in_deducting_money',
    // A function, so that it sees the confirmation set by `save` and not the initial undefined.
    returnTo: () => this.close(this.confirmation),
  });

  constructor() {
    this.editor.load();
  }
}
