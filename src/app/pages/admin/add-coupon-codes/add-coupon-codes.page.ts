import { Component, inject, signal } from '@angular/core';
import { validate } from '@angular/forms/signals';
import { parseDateField, toShopTime } from '#domain/time/shop-clock';
import { screenBus } from '#app/bus/screen-bus';
import { ADMIN_KIT, AdminActions, Editor, keepKeysOf } from '#app/components/admin/index';
import { EmptyStateComponent } from '#app/components/ui/empty-state/empty-state.component';
import { ConfigService } from '#app/platform/config/config.service';
import { newId } from '#app/platform/cloud/new-id';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { navigationState } from '#app/platform/navigation/navigation-state';
import { serverValue } from '#app/platform/signals/server-value';
import { couponRules, newCouponForm, toCouponCode, toCouponFields, type CouponForm } from './coupon-form.ts';
import { CouponProductsComponent } from './coupon-products.component.ts';

/** Creates or edits a coupon code. */
@Component({
  selector: 'app-add-coupon-codes',
  imports: [ADMIN_KIT, CouponProductsComponent, EmptyStateComponent, TranslatePipe],
  templateUrl: './add-coupon-codes.page.html',
})
export default class AddCouponCodesPage {
  private readonly actions = inject(AdminActions);
  private readonly bus = screenBus('add-coupon-codes-page');
  private readonly timeZone = inject(ConfigService).environment.timeZone;

  /** The coupon as it is stored. Undefined for a new one. */
  protected readonly coupon = signal(navigationState<'add-coupon-codes'>()?.editCodeData);
  /** Fixed up front, so that retrying after a lost response does not create a second coupon. */
  private readonly id = this.coupon()?.id ?? newId();
  /** The names of all other coupons. The form waits for them, because a code must be unique. */
  protected readonly usedNames = serverValue<readonly string[]>();

  protected readonly today = toShopTime(new Date(), this.timeZone).day;
  protected readonly editor: Editor<CouponForm> = new Editor({
    defaults: newCouponForm(this.today),
    rules: form => {
      couponRules(form);
      validate(form.name, ({ value }) => this.validateName(value()));
      // The date picker offers no earlier day, but one can be typed.
      validate(form.validUpto, ({ value }) =>
        !this.coupon() && value() && value() < this.today
          ? { kind: 'min', message: 'ADMIN_KIT.invalid' }
          : undefined,
      );
    },
    save: (changes, form) => this.save(changes, form),
    savedText: this.coupon()
      ? 'ADD_COUPON_CODES.coupon_code_edited_successfully'
      : 'ADD_COUPON_CODES.new_coupon_code_generated_successfully',
    returnTo: 'coupon-codes',
  });

  constructor() {
    this.fillForm();
    // The navigation state is stale after a reload, and does not follow the product list.
    this.bus.on('coupon-codes:publishAllCouponCodes', coupons => {
      this.usedNames.set(coupons.filter(({ id }) => id !== this.id).map(({ name }) => name));
      this.coupon.update(coupon => coupons.find(({ id }) => id === coupon?.id) ?? coupon);
      if (this.coupon()) this.fillForm();
    });
    this.bus.on('coupon-codes:noCouponCodes', () => this.usedNames.set([]));
    this.load();
  }

  protected load(): void {
    this.bus.publish('coupon-codes:getAllCouponCodes');
  }

  /** Shows the code as it will be stored, and keeps the caret in place. */
  protected toUpperCaseInput({ target }: Event): void {
    const field = target as HTMLInputElement;
    const code = toCouponCode(field.value);
    if (code === field.value) return;
    const caret = toCouponCode(field.value.slice(0, field.selectionStart ?? undefined)).length;
    field.value = code;
    field.setSelectionRange(caret, caret);
    this.editor.form.name().value.set(code);
  }

  protected async delete(id: string): Promise<void> {
    const isDeleted = await this.actions.delete({
      confirm: 'COUPON_CODES.delete_coupon_sure_alert_msg',
      run: () => this.actions.send('coupon-codes:deleteEditCouponCode', id),
      done: 'ADD_COUPON_CODES.coupon_code_deleted_successfully',
    });
    if (isDeleted) await this.editor.close();
  }

  private fillForm(): void {
    const coupon = this.coupon();
    const validUpto = parseDateField(coupon?.validUpto ?? '', this.timeZone);
    this.editor.load(coupon && { ...coupon, validUpto });
  }

  private validateName(name: string) {
    if (!this.usedNames()?.includes(name)) return undefined;
    return { kind: 'duplicate', message: 'ADD_COUPON_CODES.already_exists', name };
  }

  /** An edit writes only the changed fields, so that it does not undo a colleague's change. */
  private save(changes: Partial<CouponForm>, form: CouponForm): Promise<boolean> {
    const { id } = this;
    const { type, amount, maxDiscount } = form;
    const isDiscountChanged = ['type', 'amount', 'maxDiscount'].some(field => field in changes);
    const edited = isDiscountChanged ? { ...changes, type, amount, maxDiscount } : changes;
    const fields = toCouponFields(form, this.timeZone);
    return this.coupon()
      ? this.actions.send('coupon-codes:editCouponCode', id, keepKeysOf(edited, fields))
      : this.actions.send('coupon-codes:addNewCouponCode', {
          ...fields,
          id,
          usage: 0,
          notApplicableProducts: [],
          applicableStatus: 'all',
        });
  }
}
