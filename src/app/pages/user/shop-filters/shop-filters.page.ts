import { Component, computed, inject, input, linkedSignal, signal } from '@angular/core';
import type { AppliedFilters, CheckedFilter, Filter, ShopFilterSelection } from '#domain/filter/filter';
import { activePageBus } from '#app/bus/screen-bus';
import { LoadingStateComponent } from '#app/components/ui/loading-state/loading-state.component';
import { PageHeaderComponent } from '#app/components/ui/page-header/page-header.component';
import { CurrencySymbolPipe } from '#app/components/ui/price/currency-symbol.pipe';
import { ConfigService } from '#app/platform/config/config.service';
import {
  IonButton,
  IonContent,
  IonFooter,
  IonIcon,
  IonItem,
  IonSpinner,
  IonToolbar,
} from '#app/platform/ionic';
import { IonCheckbox, IonRadio, IonRadioGroup, IonRange } from '#app/platform/ionic-lazy';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { modalCloser } from '#app/platform/navigation/modal-closer';

/** A brand or category. `key` is its value in the search index. */
interface Choice {
  key: string;
  name: string;
}

type Range = AppliedFilters['discountRange'];

/** The slider's maximum, which stands for "no upper limit". */
const highestPrice = 2500;
const NO_PRICE_LIMIT = 10_000_000_000_000;
const priceStep = 100;

/** Modal for filtering the products of a category or brand. */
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
    LoadingStateComponent,
    PageHeaderComponent,
    TranslatePipe,
  ],
  templateUrl: './shop-filters.page.html',
  styleUrl: './shop-filters.page.css',
})
export default class ShopFiltersPage {
  /** The list to filter. Exactly one of the two ids is set. */
  readonly categoryId = input<string>();
  readonly brandId = input<string>();
  /** The filters that are already applied. */
  readonly priceRange = input<AppliedFilters['priceRange']>({ lower: 1, upper: NO_PRICE_LIMIT });
  readonly discountRange = input<Range>([0, 100]);
  readonly ratingRange = input<Range>([0, 5]);
  readonly appliedParentFilter = input<Partial<AppliedFilters['parentFilterObj']>>({});
  readonly adminFilters = input<readonly CheckedFilter[]>([]);

  protected readonly environment = inject(ConfigService).environment;
  protected readonly highestPrice = highestPrice;
  protected readonly priceStep = priceStep;
  protected readonly percents = [10, 20, 30, 40, 50, 60];
  protected readonly stars = [1, 2, 3, 4];

  /** Undefined until the server responds, and null if the request fails. */
  protected readonly choices = signal<readonly Choice[] | null | undefined>(undefined);
  /** Whether the shop's own filters could be read. Undefined until the server responds. */
  private readonly areFiltersKnown = signal<boolean | undefined>(undefined);
  protected readonly hasFailed = computed(() => this.choices() === null || this.areFiltersKnown() === false);
  /** True from the first failure until everything has loaded. */
  protected readonly isIncomplete = linkedSignal<boolean, boolean>({
    source: () => !this.choices() || !this.areFiltersKnown(),
    computation: (isMissing, previous) => isMissing && (this.hasFailed() || !!previous?.value),
  });
  protected readonly chosen = linkedSignal<readonly string[]>(() => this.appliedParentFilter().ids ?? []);
  protected readonly price = linkedSignal(() => {
    const { lower, upper } = this.priceRange();
    return { lower, upper: Math.min(upper, highestPrice) };
  });
  /** Initial knob positions, in steps, so that the slider snaps to round prices. */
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
    const { bus } = this;
    const setChoices = (choices: readonly Choice[] | null) => this.choices.set(choices);
    if (this.categoryId()) {
      bus.on('brands:publishAllBrandsForUser', brands =>
        setChoices(brands.map(({ id, name }) => ({ key: id, name }))),
      );
      bus.on('brands:noBrandAvailableForUser', () => setChoices([]));
      bus.onFailure('brands:getAllBrandsForUser', () => setChoices(null));
    } else {
      bus.on('product:publishAllCategoriesForShop', categories =>
        setChoices(categories.map(({ name }) => ({ key: name, name }))),
      );
      bus.on('product:noCategoryAvailable', () => setChoices([]));
      bus.onFailure('product:getAllCategoriesForShop', () => setChoices(null));
    }
    bus.on('filters:publishAllActiveFilters', filters => {
      this.filters.set(filters.map(toUncheckedFilter));
      this.areFiltersKnown.set(true);
    });
    bus.onFailure('filters:getAllActiveFilters', () => this.areFiltersKnown.set(false));
    this.load();
  }

  protected load(): void {
    this.choices.update(choices => choices ?? undefined);
    this.areFiltersKnown.set(!!this.filters().length || undefined);
    this.bus.publish(this.categoryId() ? 'brands:getAllBrandsForUser' : 'product:getAllCategoriesForShop');
    if (!this.filters().length) this.bus.publish('filters:getAllActiveFilters');
  }

  protected toggleChoice({ key }: Choice): void {
    this.chosen.update(keys => (keys.includes(key) ? keys.filter(other => other !== key) : [...keys, key]));
  }

  protected isAnyPrice({ lower, upper }: AppliedFilters['priceRange']): boolean {
    return lower === 1 && upper >= highestPrice;
  }

  protected setPrice({ lower, upper }: { lower: number; upper: number }): void {
    this.price.set({ lower: lower * priceStep || 1, upper: upper * priceStep || 1 });
  }

  /** Whether the toggled section is expanded. Each filter stores this in `active`. */
  protected isExpanded({ target }: Event): boolean {
    return (target as HTMLDetailsElement).open;
  }

  protected toggleValue(filter: CheckedFilter, value: string): void {
    this.updateFilter(filter, {
      values: filter.values.map(item =>
        item.value === value ? { value, isChecked: !item.isChecked } : item,
      ),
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
      priceRange: { lower, upper: upper === highestPrice ? NO_PRICE_LIMIT : upper },
      discountRange: [this.discount(), this.discountRange()[1]],
      ratingRange: [this.rating(), this.ratingRange()[1]],
      adminFilters: this.filters(),
    };
    void this.closeModal(selection);
  }

  protected clearAllFilters(): void {
    void this.closeModal({ clearAll: true } satisfies ShopFilterSelection);
  }

  private isOffered({ categories, brands }: CheckedFilter): boolean {
    const [lists, id] = this.categoryId() ? [categories, this.categoryId()] : [brands, this.brandId()];
    return !lists || lists.includes(id!);
  }

  protected updateFilter(filter: CheckedFilter, updateFilter: Partial<CheckedFilter>): void {
    this.filters.update(all => all.map(item => (item === filter ? { ...item, ...updateFilter } : item)));
  }
}

const toUncheckedFilter = ({ values, ...filter }: Filter): CheckedFilter => ({
  ...filter,
  active: false,
  values: values.map(value => ({ value, isChecked: false })),
});
