import { TitleCasePipe } from '@angular/common';
import { Component, computed, inject, signal } from '@angular/core';
import {
  calculatePriceDetails,
  findUnderpricedLine,
  isUnderpriced,
  purchasePrice,
  suppliedResale,
  type OrderResale,
} from '#domain/order/resale';
import { roundTo } from '#domain/pricing/round-money';
import { OrderInvoiceComponent } from '#app/components/order/order-invoice/order-invoice.component';
import { OrderLineComponent } from '#app/components/order/order-line/order-line.component';
import { OrderSectionComponent } from '#app/components/order/order-section/order-section.component';
import { EmptyStateComponent } from '#app/components/ui/empty-state/empty-state.component';
import { FieldErrorComponent, type FieldError } from '#app/components/ui/field-error/field-error.component';
import { PageHeaderComponent } from '#app/components/ui/page-header/page-header.component';
import { LocalNumberPipe } from '#app/components/ui/pipes/local-number.pipe';
import { CurrencyPipe } from '#app/components/ui/price/currency.pipe';
import { ConfigService } from '#app/platform/config/config.service';
import { IonButton, IonContent, IonFooter, IonIcon, IonToolbar, NavController } from '#app/platform/ionic';
import { IonInput } from '#app/platform/ionic-lazy';
import { LabelService } from '#app/platform/labels/label.service';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { ModalPages } from '#app/platform/navigation/modal-pages';
import { navigationState } from '#app/platform/navigation/navigation-state';
import { Dialogs } from '#app/services/dialogs/dialogs';
import { OrderExtras } from '#app/services/order/order-extras';
import { ORDER_HISTORY_ROUTE } from '#app/services/order/order-payment-results';
import { needsPincodeSignal } from '#app/services/shared/needs-pincode-signal';
import { statesSignal } from '#app/services/shared/states-signal';
import { formSections, toFormValues, toParties, type FormField, type ResaleForm } from './resale-form.ts';

/** Lets a reseller record the resale of an order, and shows a saved record to them and to staff. */
@Component({
  selector: 'app-resale-order',
  imports: [
    CurrencyPipe,
    EmptyStateComponent,
    FieldErrorComponent,
    IonButton,
    IonContent,
    IonFooter,
    IonIcon,
    IonInput,
    IonToolbar,
    LocalNumberPipe,
    OrderInvoiceComponent,
    OrderLineComponent,
    OrderSectionComponent,
    PageHeaderComponent,
    TitleCasePipe,
    TranslatePipe,
  ],
  templateUrl: './resale-order.page.html',
  styleUrl: './resale-order.page.css',
})
export default class ResaleOrderPage {
  private readonly dialogs = inject(Dialogs);
  private readonly extras = inject(OrderExtras);
  private readonly labels = inject(LabelService);
  private readonly modalPages = inject(ModalPages);
  private readonly navigation = inject(NavController);
  private readonly state = navigationState<'resale-order'>() ?? {};
  private isSaving = false;

  /** A saved record cannot be changed. */
  protected readonly saved = this.state.resale?.order ? (this.state.resale as OrderResale) : undefined;
  protected readonly products = this.state.orderedProducts ?? [];
  protected readonly isUnderpriced = isUnderpriced;
  protected readonly roundTo = roundTo;
  protected readonly taxType = inject(ConfigService).environment.taxType;
  protected readonly owner = this.state.viewBy === 'admin' ? 'reseller' : 'your';
  private readonly hasStates = statesSignal();
  private readonly needsPincode = needsPincodeSignal();
  protected readonly sections = computed(() =>
    formSections.map(({ party, fields }) => ({
      party,
      fields: fields.filter(({ name }) => name !== 'state' || this.hasStates() !== false),
    })),
  );
  protected readonly form = signal(toFormValues(this.saved));
  protected readonly prices = signal(this.products.map(purchasePrice));
  protected readonly amounts = computed(() =>
    suppliedResale(
      this.saved?.order ?? calculatePriceDetails(this.products, this.prices()),
      this.state.units ?? [],
    ),
  );
  protected readonly error = signal<FieldError | undefined>(undefined);

  protected isOptional({ name, isTaxNumber }: FormField): boolean {
    return isTaxNumber ?? (name === 'pincode' && this.needsPincode() === false);
  }

  protected change(values: Partial<ResaleForm>): void {
    this.form.update(form => ({ ...form, ...values }));
    this.error.set(undefined);
  }

  protected changeField(field: keyof ResaleForm, value?: string | null): void {
    this.change({ [field]: value ?? '' });
  }

  protected changePrice(index: number, value?: string | null): void {
    this.prices.update(prices => prices.with(index, Number(value) || 0));
    this.error.set(undefined);
  }

  protected async openStateModal(): Promise<void> {
    if (this.saved) return;
    const picked: { state: string; code: string } | undefined = await this.modalPages.open('states-modal');
    if (picked) this.change({ state: picked.state, stateCode: picked.code });
  }

  protected async saveResale(): Promise<void> {
    this.error.set(this.validate());
    if (this.error() || this.isSaving) return;
    this.isSaving = true;
    await this.dialogs.presentLoading();
    const details = { ...toParties(this.form()), prices: this.prices() };
    if (!(await this.extras.saveResaleData(details, this.state.orderId ?? ''))) {
      this.isSaving = false;
      return this.dialogs.presentFailure();
    }
    await this.dialogs.presentSuccess(this.labels.labels.RESALE_ORDER.order_created_msg);
    await this.navigation.navigateRoot(ORDER_HISTORY_ROUTE);
  }

  private validate(): FieldError | undefined {
    const { SHARED } = this.labels.labels;
    const fields = this.sections().flatMap(section => section.fields);
    const missing = fields.find(field => !this.isOptional(field) && !this.form()[field.name]);
    if (missing) return { field: missing.name, message: SHARED.please_fill_all_the_details };
    const index = findUnderpricedLine(this.amounts());
    if (index < 0) return undefined;
    const product = this.products[index]!.name;
    const message = this.labels.get('RESALE_ORDER.invalid_price_alert_msg', { product });
    return { field: `price${index}`, message };
  }
}
