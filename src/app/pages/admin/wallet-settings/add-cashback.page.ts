/*
 * Collects an order amount, a cashback and a number of uses per user, and sends them as a new
 * rule. The editor runs the validation and the request, and is given the closer of this modal as
 * the place to return to after saving.
 */
import { Component, inject } from '@angular/core';
import { validate } from '@angular/forms/signals';
import { smallestAmount } from '#domain/pricing/round-money';
import { ADMIN_KIT, AdminActions, Editor } from '#app/components/admin/index';
import { modalCloser } from '#app/platform/navigation/modal-closer';

/** Modal that adds a cashback rule. */
@Component({
  selector: 'app-add-cashback',
  imports: [ADMIN_KIT],
  template: `
    <app-admin-page modal heading="WALLET_SETTINGS.add_cashback">
      <app-section>
        <app-number-field money label="WALLET_SETTINGS.order_amount" [formField]="editor.form.orderAmnt" />
        <app-number-field money label="WALLET_SETTINGS.cashback" [formField]="editor.form.cashback" />
        <app-number-field
          integer
          label="WALLET_SETTINGS.no_of_times_cashback_issued_to_a_user"
          [formField]="editor.form.perUser"
        />
      </app-section>
      <app-save-bar [editor]="editor" />
    </app-admin-page>
  `,
})
export default class AddCashbackPage {
  private readonly actions = inject(AdminActions);

  protected readonly editor = new Editor({
    defaults: { orderAmnt: '', cashback: '', perUser: '' },
    // An empty field becomes 0 through Number and is refused, as is an amount below the smallest
    // one. With a smallest amount of 0.01, an entry of 0.01 passes.
    rules: form => {
      const error = { kind: 'min', message: 'WALLET_SETTINGS.please_enter_valid_data' };
      for (const field of [form.orderAmnt, form.cashback, form.perUser])
        validate(field, ({ value }) => (Number(value()) >= smallestAmount() ? undefined : error));
    },
    // Ignores the changes and sends the whole rule, since a new rule has no stored version to
    // compare with.
    save: (_, rule) => this.actions.send('wallet:addNewCashback', rule),
    savedText: 'WALLET_SETTINGS.cashback_added_successfully',
    returnTo: modalCloser(),
  });

  constructor() {
    // Called without a value, because this modal does not edit existing rules.
    this.editor.load();
  }
}
