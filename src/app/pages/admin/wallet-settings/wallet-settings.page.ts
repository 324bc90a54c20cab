/*
 * Combines two independent parts: a form for the wallet settings, and a list of cashback rules.
 * The settings are requested over the bus, and the answer fills the editor, which validates the
 * balance limit before saving. The rules are not part of that form: adding one opens a modal, and
 * deleting one sends its own request.
 */
import { Component, inject, signal } from '@angular/core';
import { validate } from '@angular/forms/signals';
import { withDefaults } from '#domain/settings/read-settings';
import { MAX_WALLET_BALANCE, type WalletSettings } from '#domain/wallet/wallet-settings';
import { screenBus } from '#app/bus/screen-bus';
import { ADMIN_KIT, AdminActions, Editor, keepKeysOf, ResourceList } from '#app/components/admin/index';
import { LabelService } from '#app/platform/labels/label.service';
import { MoneyFormat } from '#app/platform/labels/money-format';
import { ModalPages } from '#app/platform/navigation/modal-pages';
import { Dialogs } from '#app/services/dialogs/dialogs';
import { CashbackRuleComponent } from './cashback-rule.component.ts';

/** The wallet's limits and the cashback rules. */
@Component({
  selector: 'app-wallet-settings',
  imports: [ADMIN_KIT, CashbackRuleComponent],
  templateUrl: './wallet-settings.page.html',
})
export default class WalletSettingsPage {
  private readonly actions = inject(AdminActions);
  private readonly bus = screenBus('wallet-settings-page');
  private readonly dialogs = inject(Dialogs);
  private readonly labels = inject(LabelService);
  private readonly modals = inject(ModalPages);
  private readonly money = inject(MoneyFormat);

  protected readonly tab = signal(0);
  protected readonly editor = new Editor<WalletSettings>({
    defaults: withDefaults('settings/wallet'),
    rules: form => validate(form.maxUserWalletAmnt, ({ value }) => this.validateLimit(value())),
    // The form's value is completed with the defaults before it is combined with the changes, so
    // what is sent is built from complete settings.
    save: (changes, value) =>
      this.actions.send(
        'wallet:saveWalletSettings',
        keepKeysOf(changes, withDefaults('settings/wallet', value)),
      ),
    savedText: 'WALLET_SETTINGS.wallet_settings_saved_successfully',
  });
  protected readonly cashbacks = new ResourceList({
    request: ['wallet:getCashbackList'],
    rows: 'wallet:publishCashbackList',
    stop: ['wallet:removeCashbackSubs'],
  });

  constructor() {
    // Subscribed before the request goes out, so that even an immediate answer reaches the editor.
    this.bus.on('wallet:publishWalletSettings', settings => this.editor.load(settings));
    this.load();
  }

  /**
   * Kept apart from the constructor so that the settings can be requested again without adding a
   * second subscription.
   */
  protected load(): void {
    this.bus.publish('wallet:getWalletSettings');
  }

  protected addCashback(): void {
    void this.modals.open('add-cashback');
  }

  protected deleteCashback(id: string): void {
    void this.actions.delete({
      confirm: 'WALLET_SETTINGS.are_you_sure_you_want_to_delete_this_cashback',
      // Runs later, on the decision of the delete helper, and not while these options are being
      // built.
      run: () => this.actions.send('wallet:deleteCashback', id),
      done: 'WALLET_SETTINGS.cashback_deleted_successfully',
    });
  }

  /**
   * Stands in for an edit screen: the message tells the user to delete the rule and add the
   * desired one.
   */
  protected showEditToast(): void {
    const { WALLET_SETTINGS } = this.labels.labels;
    const message = WALLET_SETTINGS.cashback_data_can_not_be_edit_delete_and_add_desired_cashback;
    void this.dialogs.presentToast(message, 2000, 'above-footer');
  }

  /**
   * Returns undefined for a valid limit, as the form's validation expects.
   */
  private validateLimit(limit: number | null) {
    // Catches an empty field, which is null, and also 0.
    if (!limit)
      return { kind: 'required', message: 'WALLET_SETTINGS.please_enter_maximum_amount_in_user_wallet' };
    // The maximum itself is still allowed.
    if (limit <= MAX_WALLET_BALANCE) return undefined;
    const label = 'WALLET_SETTINGS.maximum_amount_in_user_wallet_should_be_less_than_or_equal_to';
    // Translated here because the text contains the formatted amount. The error above needs no
    // amount and returns just its label key.
    const message = this.labels.get(label, { amount: this.money.format(MAX_WALLET_BALANCE) });
    return { kind: 'max', message };
  }
}
