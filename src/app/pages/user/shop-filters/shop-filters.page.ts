import { Component, computed, inject, input, linkedSignal, signal } from '@angular/core';
import {
  IonButton,
  IonCheckbox,
  IonContent,
  IonFooter,
  IonIcon,
  IonItem,
  IonRadio,
  IonRadioGroup,
  IonRange,
  IonSpinner,
  IonToolbar,
} from '@ionic/angular';
import { TranslatePipe } from '@ngx-translate/core';
import type { AppliedFilters, CheckedFilter, Filter, ShopFilterSelection } from '#domain/filter/filter';
import { activePageBus } from '#app/bus/screen-bus';
import { PageHeaderComponent } from '#app/components/ui/page-header/page-header.component';
import { CurrencySymbolPipe } from '#app/components/ui/price/currency-symbol.pipe';
import { ConfigService } from '#app/platform/config/config.service';
import { modalCloser } from '#app/platform/navigation/modal-closer';

/** A brand or category, by what the search knows it. */
interface Choice {
  key: string;
  name: string;
}

type Range = AppliedFilters['discountRange'];

/** The right end of the slider says that the price does not matter. */
const highestPrice = 2500;
const anyPrice = 10_000_000_000_000;
const priceStep = 100;

/** A modal in which somebody narrows the products of a category or brand. */
@Component({
  selector: 'app-shop-filters',
  imports: [
    CurrencySymbolPipe,
    IonButton,
    IonCheckbox,
    IonContent,
    IonFooter,
    IonIcon,
    IonItem,
    IonRadio,
    IonRadioGroup,
    IonRange,
    IonSpinner,
    IonToolbar,
    PageHeaderComponent,
    TranslatePipe,
  ],
  templateUrl: './shop-filters.page.html',
  styleUrl: './shop-filters.page.css',
})
export default class ShopFiltersPage {
  /** Of the list that is to be narrowed: either is given. */
  readonly categoryId = input<string>();
  readonly brandId = input<string>();
  /** What narrows it already. */
  readonly priceRange = input<AppliedFilters['priceRange']>({ lower: 1, upper: anyPrice });
  readonly discountRange = input<Range>([0, 100]);
  readonly ratingRange = input<Range>([0, 5]);
  readonly appliedParentFilter = input<Partial<AppliedFilters['parentFilterObj']>>({});
  readonly adminFilters = input<readonly CheckedFilter[]>([]);

  protected readonly environment = inject(ConfigService).environment;
  protected readonly highestPrice = highestPrice;
  protected readonly priceStep = priceStep;
  protected readonly percents = [10, 20, 30, 40, 50, 60];
  protected readonly stars = [1, 2, 3, 4];

  /** Undefined until the shop has answered. */
  protected readonly choices = signal<readonly Choice[] | undefined>(undefined);
  protected readonly chosen = linkedSignal<readonly string[]>(() => this.appliedParentFilter().ids ?? []);
  protected readonly price = linkedSignal(() => {
    const { lower, upper } = this.priceRange();
    return { lower, upper: Math.min(upper, highestPrice) };
  });
  /** Where its knobs begin, in steps: it stops at round prices. */
  protected readonly slider = computed(() => {
    const { lower, upper } = this.priceRange();
    return { lower: Math.floor(lower / priceStep), upper: Math.min(upper, highestPrice) / priceStep };
  });
  protected readonly discount = linkedSignal(() => this.discountRange()[0]);
  protected readonly rating = linkedSignal(() => this.ratingRange()[0]);
  protected readonly filters = linkedSignal(() => this.adminFilters());
  protected readonly offeredFilters = computed(() => this.filters().filter(filter => this.isOffered(filter)));

  protected readonly disableApplyBtn = computed(
    () =>
      this.isAnyPrice(this.price()) &&
      !this.discount() &&
      !this.rating() &&
      !this.chosen().length &&
      !this.filters().some(({ values }) => values.some(({ isChecked }) => isChecked)),
  );

  protected readonly closeModal = modalCloser();
  private readonly bus = activePageBus('shop-filters-page');

  ionViewWillEnter(): void {
    if (this.categoryId()) this.askForBrands();
    else this.askForCategories();
    if (this.filters().length) return;
    this.bus.on('filters:publishAllActiveFilters', filters => this.filters.set(filters.map(unchecked)));
    this.bus.publish('filters:getAllActiveFilters');
  }

  protected choose({ key }: Choice): void {
    this.chosen.update(keys => (keys.includes(key) ? keys.filter(other => other !== key) : [...keys, key]));
  }

  protected isAnyPrice({ lower, upper }: AppliedFilters['priceRange']): boolean {
    return lower === 1 && upper >= highestPrice;
  }

  protected setPrice({ lower, upper }: { lower: number; upper: number }): void {
    this.price.set({ lower: lower * priceStep || 1, upper: upper * priceStep || 1 });
  }

  /** Beside its values, a filter keeps whether its section is open. */
  protected isOpen({ target }: Event): boolean {
    return (target as HTMLDetailsElement).open;
  }

  protected check(filter: CheckedFilter, value: string): void {
    this.change(filter, {
      values: filter.values.map(one => (one.value === value ? { value, isChecked: !one.isChecked } : one)),
    });
  }

  protected applyFilters(): void {
    const { lower, upper } = this.price();
    const choices = this.choices();
    const selection: ShopFilterSelection = {
      clearAll: false,
      parentObj: {
        type: this.categoryId() ? 'brands' : 'categories',
        ids: choices
          ? choices.map(({ key }) => key).filter(key => this.chosen().includes(key))
          : this.chosen(),
      },
      priceRange: { lower, upper: upper === highestPrice ? anyPrice : upper },
      discountRange: [this.discount(), this.discountRange()[1]],
      ratingRange: [this.rating(), this.ratingRange()[1]],
      adminFilters: this.filters(),
    };
    void this.closeModal(selection);
  }

  protected clearAllFilters(): void {
    void this.closeModal({ clearAll: true } satisfies ShopFilterSelection);
  }

  private askForBrands(): void {
    this.bus.on('brands:publishAllBrandsForUser', brands =>
      this.choices.set(brands.map(({ id, name }) => ({ key: id, name }))),
    );
    this.bus.on('brands:noBrandAvailableForUser', () => this.choices.set([]));
    this.bus.publish('brands:getAllBrandsForUser');
  }

  private askForCategories(): void {
    this.bus.on('product:publishAllCategoriesForShop', categories =>
      this.choices.set(categories.map(({ name }) => ({ key: name, name }))),
    );
    this.bus.on('product:noCategoryAvailable', () => this.choices.set([]));
    this.bus.publish('product:getAllCategoriesForShop');
  }

  private isOffered({ categories, brands }: CheckedFilter): boolean {
    const [lists, id] = this.categoryId() ? [categories, this.categoryId()] : [brands, this.brandId()];
    return !lists || lists.includes(id!);
  }

  protected change(filter: CheckedFilter, change: Partial<CheckedFilter>): void {
    this.filters.update(all => all.map(one => (one === filter ? { ...one, ...change } : one)));
  }
}

const unchecked = ({ values, ...filter }: Filter): CheckedFilter => ({
  ...filter,
  active: false,
  values: values.map(value => ({ value, isChecked: false })),
});
