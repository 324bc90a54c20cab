/*
 * Runs the product editor screen: it takes the ids from the navigation state, asks for the stored
 * record over the screen bus, turns the record into form values and sends the result back as an
 * add or an edit request. Loading has two halves: `load` only publishes a question, and the
 * handlers registered in the constructor pass the answer to `show`, which updates the stored
 * product, the submission and the editor together. Saving goes through the editor's `save`
 * callback, which builds the edit from the current submission. The permissions are computed from
 * the user and the stored product, so they change when either one arrives.
 */
import { Component, computed, inject, signal } from '@angular/core';
import { isAwaitingApproval } from '#domain/product/approval';
import type { Product } from '#domain/product/product';
import type { Outcome } from '#app/bus/bus';
import { screenBus } from '#app/bus/screen-bus';
import { RichTextFieldComponent } from '#app/components/admin/form/rich-text-field.component';
import { ADMIN_KIT, AdminActions, Editor } from '#app/components/admin/index';
import { EmptyStateComponent } from '#app/components/ui/empty-state/empty-state.component';
import { newId } from '#app/platform/cloud/new-id';
import { IonButton, IonSpinner, NavController } from '#app/platform/ionic';
import { LabelService } from '#app/platform/labels/label.service';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { navigationState } from '#app/platform/navigation/navigation-state';
import type { ProductEdit } from '#app/services/product/product-saving';
import { CategoryFieldComponent } from './category-field.component.ts';
import { EditorChoices } from './editor-choices.ts';
import { ProductDetailsFormComponent } from './product-details-form.component.ts';
import { productDefaults, productRules, toForm, type ProductForm } from './product-form.ts';
import { ProductPricesComponent } from './product-prices.component.ts';
import { ProductSubmission } from './product-submission.ts';

/** Creates a product, or edits a product or one of its options. */
@Component({
  selector: 'app-new-product',
  imports: [
    ADMIN_KIT,
    CategoryFieldComponent,
    EmptyStateComponent,
    IonButton,
    IonSpinner,
    ProductDetailsFormComponent,
    ProductPricesComponent,
    RichTextFieldComponent,
    TranslatePipe,
  ],
  providers: [EditorChoices],
  templateUrl: './new-product.page.html',
  styles: `
    app-section.pair {
      grid-template-columns: repeat(2, minmax(0, 1fr));
    }
    .note {
      margin: 0;
      color: var(--color-text-secondary);
      font-size: var(--text-s);
    }
  `,
})
export default class NewProductPage {
  protected readonly choices = inject(EditorChoices);
  private readonly actions = inject(AdminActions);
  private readonly bus = screenBus('new-product-page');
  private readonly navigation = inject(NavController);
  private readonly labels = inject(LabelService);

  /**
   * Without a navigation state there is no `productId`, and the page opens as a new product.
   */
  private readonly state = navigationState<'new-product'>() ?? {};
  /**
   * Read from the state and not from `productId` below, which has a value for a new product too.
   */
  protected readonly isNew = !this.state.productId;
  /** Fixed up front, so that retrying after a failed upload does not create a second product. */
  private readonly productId = this.state.productId || newId();
  /**
   * Loading, saving and deleting choose between the product and its option by this field. When it
   * is set, `productId` is the id of the product that the option belongs to.
   */
  protected readonly optionId = this.state.isOptionProduct ? this.state.optionId : undefined;

  /** Undefined while loading and for a new product; null if the product does not exist. */
  protected readonly stored = signal<Product | null | undefined>(undefined);
  /**
   * The empty submission serves a new product. For a stored one, `show` replaces it in step with
   * the form, so that an edit is built against the same record that filled the fields.
   */
  private submission = new ProductSubmission();

  /**
   * A vendor owns the product being created, or a stored one with the same `vendorId`. Until the
   * stored product arrives its `vendorId` is undefined, so a vendor who has an id does not yet
   * count as its owner.
   */
  private readonly isOwn = computed(
    () =>
      this.choices.isVendor() && (this.isNew || this.stored()?.vendorId === this.choices.user()?.vendorId),
  );
  private readonly canManage = computed(() => this.isOwn() || !!this.choices.user()?.managesProducts);
  protected readonly canDelete = computed(() => !this.isNew && this.canManage());
  /** False for a manager who opened the product from an order and has no catalog permission. */
  protected readonly canSave = computed(
    () => this.canManage() || (!this.isNew && !!this.choices.user()?.editsProducts),
  );
  /**
   * Applies to the owning vendor only. For other users the status follows `canSave`, like the rest
   * of the form.
   */
  protected readonly isStatusLocked = computed(() => this.isOwn() && isAwaitingApproval(this.stored() ?? {}));
  /**
   * A limit of 0 is kept, because only null and undefined fall back to Infinity.
   */
  protected readonly imagesLimit = this.choices.environment.productImageLimit ?? Infinity;
  protected readonly hasImagesLimit = Number.isFinite(this.imagesLimit);

  protected readonly editor: Editor<ProductForm> = new Editor({
    defaults: productDefaults,
    rules: form =>
      productRules(form, {
        // Handed over as functions, so that the rules are evaluated again when the user or the
        // stored product arrives after the form was set up.
        isReadOnly: () => !this.canSave(),
        isStatusLocked: this.isStatusLocked,
        taxMessage: () =>
          this.labels.get('NEW_PRODUCT.value_must_be_less_than_100', {
            tax: this.choices.environment.taxType,
          }),
      }),
    save: async (...edits) => {
      // Returning a label key here ends the save before a request is sent. An existing product
      // skips this check.
      if (this.isNew && !(await this.choices.wereVendorsOffered())) return 'SHARED.select_vendor';
      const edit = this.submission.build(...edits);
      const { error } = await (this.isNew ? this.addProduct(edit) : this.editProduct(edit));
      // The result is true on success and otherwise the error, except that a conflict is reported
      // as a deleted vendor.
      return error?.code === 'conflict' ? 'ALL_VENDORS.vendor_deleted' : (error ?? true);
    },
    savedText: this.isNew
      ? 'PRODUCT_SERVICE.product_added_successfully'
      : 'PRODUCT_SERVICE.product_edited_successfully',
    failedText: this.isNew
      ? 'PRODUCT_SERVICE.product_not_added_successfully'
      : 'PRODUCT_SERVICE.product_not_edited_successfully',
    returnTo: () =>
      this.state.routeFromCategories || this.state.routeFromOptions ? this.load() : this.goBack(),
  });

  constructor() {
    // While an option is open, answers about its product are ignored. Their id would match
    // `productId`, and they would fill the form with the wrong record.
    this.bus.on('product:publishgetProductWithId', (product, id) => {
      if (!this.optionId && id === this.productId) this.show(product);
    });
    this.bus.on('product-options:publishOptionData', (option, _, id) => {
      if (id === this.optionId) this.show(option);
    });
    // No answer will come for a new product, so the editor is loaded at once, without values of
    // its own.
    if (this.isNew) this.editor.load();
  }

  /**
   * Ionic calls this on every entry, also on return from a page opened on top of this one. The
   * record is therefore requested again while the form may already hold input, which `show` has to
   * respect.
   */
  ionViewWillEnter(): void {
    void this.choices.load();
    this.load();
  }

  /**
   * Pairs with `choices.load` on entering; the next entry starts it again.
   */
  ionViewWillLeave(): void {
    this.choices.stop();
  }

  protected load(): void {
    if (this.optionId) this.bus.publish('product-options:getOptionData', this.productId, this.optionId);
    else if (!this.isNew) this.bus.publish('product:getProductWithId', this.productId);
  }

  protected async deleteProduct(): Promise<void> {
    const { actions, productId, optionId } = this;
    const deleted = await actions.delete({
      confirm: 'NEW_PRODUCT.are_you_sure_you_want_to_delete_this_product',
      run: () =>
        optionId
          ? actions.send('product-options:deleteProductOption', optionId, productId)
          : actions.send('product:deleteProduct', productId),
      done: optionId
        ? 'NEW_PRODUCT.option_deleted_successfully'
        : 'PRODUCT_SERVICE.product_deleted_successfully',
      failed: 'PRODUCT_SERVICE.product_not_deleted_successfully',
    });
    // `goBack` needs the option's previous page, whereas a deleted product leads straight to the
    // product list.
    if (deleted) await (optionId ? this.goBack() : this.navigation.navigateBack('admin-products'));
  }

  /** There is no previous page after a reload. */
  protected async goBack(): Promise<void> {
    if (!(await this.navigation.pop())) await this.navigation.navigateBack('admin-products');
  }

  /**
   * An answer that arrives while the form has unsaved input is dropped as a whole. Updating only
   * `stored` or the submission would leave them on a different version from the fields. A missing
   * product sets `stored` to null and leaves the form as it is.
   */
  private show(product: Product | undefined): void {
    if (this.editor.dirty()) return;
    this.stored.set(product ?? null);
    if (!product) return;
    this.submission = new ProductSubmission(product);
    this.editor.load(toForm(product, this.choices.environment.timeZone));
  }

  private addProduct({ product, newImages, barcode }: ProductEdit): Promise<Outcome> {
    const now = new Date();
    // The user must be loaded by now. A vendor's own id and an undefined status replace the form's
    // values, since they are spread last; for a user without a `vendorId` the spread adds nothing.
    const { vendorId } = this.choices.user()!;
    // The server decides whether a vendor's new product is approved and active.
    const record = {
      ...product,
      createdAt: now,
      sortedAt: now,
      ...(vendorId && { vendorId, status: undefined }),
    };
    return this.actions.request('product:addProduct', record, newImages, barcode, this.productId);
  }

  private editProduct({ product, newImages, barcode, replacesImages }: ProductEdit): Promise<Outcome> {
    const { actions, productId, optionId } = this;
    // The tuple type keeps the position and type of each argument, which a plain array would lose
    // when it is spread into the two calls.
    const images = [newImages, barcode, replacesImages] as const;
    return optionId
      ? actions.request('product-options:editProductOption', product, productId, optionId, ...images)
      : actions.request('product:editProduct', product, productId, ...images);
  }
}
