/*
 * Lists the delivery regions and warns about categories that customers cannot see and pincodes
 * that no active region serves. Each arrival of the region list triggers requests for the feature
 * status and the categories, while the customers' pincodes are read once. The answers land in
 * signals, from which the warnings are computed, so they may arrive in any order. Switching a
 * region on or off updates its row locally, and the warnings follow.
 */
import { TitleCasePipe } from '@angular/common';
import { Component, computed, inject, signal } from '@angular/core';
import type { Category } from '#domain/category/category';
import type { WithId } from '#domain/cloud/values';
import { countHiddenCategories } from '#domain/region/hidden-categories';
import type { MultiRegionSettings, Region } from '#domain/region/region';
import { findUnservedPincodes } from '#domain/region/region-pincode';
import { screenBus } from '#app/bus/screen-bus';
import { ADMIN_KIT, AdminActions, ResourceList } from '#app/components/admin/index';
import { NavController } from '#app/platform/ionic';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { serverValue } from '#app/platform/signals/server-value';
import { MultiRegionService } from '#app/services/multi-region/multi-region.service';

/**
 * Keeps the warning readable when many pincodes have no region.
 */
const MAX_LISTED_PINCODES = 20;

/** The delivery regions, each with its own switch, and the switch of the whole feature. */
@Component({
  selector: 'app-all-regions',
  imports: [ADMIN_KIT, TitleCasePipe, TranslatePipe],
  template: `
    <app-admin-page
      heading="ALL_REGIONS.header_text"
      backTo="all-settings"
      addLabel="SHARED.add_new"
      (add)="editRegion()"
    >
      @if (regions.visible().length) {
        <app-section>
          <app-instant-switch
            label="ALL_REGIONS.active"
            request="multi-region:getActiveStatus"
            [(checked)]="isMultiRegionActive"
            [save]="isOn => actions.send('multi-region:toggleMultiRegionActive', isOn)"
          />
          @if (countHidden(activeIds()); as count) {
            <p class="full hidden">{{ 'ALL_REGIONS.hidden_everywhere' | translate: { count } }}</p>
          }
          @if (unservedPincodes(); as pincodes) {
            <p class="full hidden">{{ 'ALL_REGIONS.unserved_pincodes' | translate: { pincodes } }}</p>
          }
        </app-section>
      }
      <app-resource-list [list]="regions" emptyText="ALL_REGIONS.no_regions" emptyIcon="location-outline">
        @for (region of regions.visible(); track region.id) {
          <app-resource-row
            [name]="region.name | titlecase"
            [detail]="region.pincodes?.join(', ') ?? ''"
            [actions]="[
              { label: 'SHARED.edit', run: () => editRegion(region) },
              { label: 'SHARED.delete', run: () => deleteRegion(region), destructive: true },
            ]"
            (open)="editRegion(region)"
          >
            @if (region.active && countHidden([region.id]); as count) {
              <span badge class="hidden">{{ 'ALL_REGIONS.hidden_in_region' | translate: { count } }}</span>
            }
            <app-instant-switch
              hideLabel
              [label]="{ text: region.name }"
              [checked]="region.active"
              [save]="isOn => toggleRegion(region, isOn)"
            />
          </app-resource-row>
        }
      </app-resource-list>
    </app-admin-page>
  `,
  styles: `
    .hidden {
      margin: 0;
      color: var(--warn);
      font-size: var(--text-s);
      font-weight: 600;
    }
  `,
})
export default class AllRegionsPage {
  protected readonly actions = inject(AdminActions);
  private readonly bus = screenBus('all-regions-page');
  private readonly navigation = inject(NavController);

  /**
   * Undefined until the status arrives, which differs from `false`, a feature known to be off.
   */
  protected readonly isMultiRegionActive = serverValue<boolean>();
  protected readonly regions = new ResourceList({
    request: ['multi-region:getAllRegions'],
    rows: 'multi-region:publishAllRegions',
  });
  /**
   * Built from all rows and not the visible ones. Before the first list arrives it is empty. A
   * region that is switched off delivers to nobody, so its pincodes count as unserved.
   */
  private readonly activeRegions = computed(() => (this.regions.all() ?? []).filter(({ active }) => active));
  protected readonly activeIds = computed(() => this.activeRegions().map(({ id }) => id));
  /** Where customers live to whom no region delivers. The owner would not learn of the orders that they cannot place. */
  protected readonly unservedPincodes = computed(() => {
    // An unknown status or regions drawn by area give no warning. A feature that is switched off
    // still does, so the owner sees the gaps before turning it on.
    if (this.isMultiRegionActive() === undefined || this.regionType() === 'area') return '';
    const pincodes = findUnservedPincodes(this.activeRegions(), this.customerPincodes());
    const listed = pincodes.slice(0, MAX_LISTED_PINCODES).join(', ');
    // With 23 unserved pincodes the text lists the first 20 and ends in `, …`; with exactly 20
    // there is no ellipsis. Without any it is empty, which hides the paragraph in the template.
    return pincodes.length > MAX_LISTED_PINCODES ? `${listed}, …` : listed;
  });
  private readonly categories = serverValue<readonly Category[]>();
  /**
   * Stays empty until the service answers, and an empty list yields no warning.
   */
  private readonly customerPincodes = signal<readonly string[]>([]);
  private readonly regionType = signal<MultiRegionSettings['regionType']>(undefined);

  /**
   * The listeners for status and categories are in place before the list handler requests either,
   * so no answer is missed.
   */
  constructor() {
    this.bus.on('multi-region:publishActiveStatus', ({ active, regionType }) => {
      // A missing `active` becomes `false`, so that the status counts as known from here on.
      this.isMultiRegionActive.set(!!active);
      this.regionType.set(regionType);
    });
    // `inject` works here because a constructor is an injection context; it would throw in a later
    // callback. The pincodes are not read again when the list is.
    void inject(MultiRegionService)
      .listCustomerPincodes()
      .then(pincodes => this.customerPincodes.set(pincodes));
    this.bus.on('product:publishAllCategoriesForAdmin', categories => this.categories.set(categories));
    // Read with each list, so that a retry after a network failure covers the switch too.
    this.bus.on('multi-region:publishAllRegions', () => {
      this.bus.publish('multi-region:getActiveStatus');
      this.bus.publish('product:getAllCategories');
    });
  }

  /** Returns how many categories nobody in these regions will see. The owner, to whom no region applies, sees them all. */
  protected countHidden(regionIds: readonly string[]): number {
    // The template passes all active ids for the page warning and a single id for the badge of a
    // row. Until the categories arrive the count is 0, which the template treats as nothing to
    // show.
    return countHiddenCategories(this.categories() ?? [], regionIds);
  }

  /**
   * Returns the outcome to the switch that called it. After a failure the rows are left alone, so
   * they still hold the stored value.
   */
  protected async toggleRegion({ id }: WithId<Region>, active: boolean): Promise<boolean> {
    // The request takes the new state first and the id second. The update that follows creates a
    // new array and a new row object, so `activeRegions` and both warnings recompute without
    // another read.
    const isSaved = await this.actions.send('multi-region:toggleRegionActive', active, id);
    // The editor starts from the row, and would otherwise save the old value again.
    if (isSaved)
      this.regions.all.update(rows => rows?.map(row => (row.id === id ? { ...row, active } : row)));
    return isSaved;
  }

  /**
   * Without an argument the state holds no region, and the next page then starts a new one with a
   * fresh id. With a row, that page fills its form from it.
   */
  protected editRegion(regionData?: WithId<Region>): void {
    void this.navigation.navigateForward('add-region', { state: { regionData } });
  }

  /**
   * Only passes on the request and the label for success; `actions.delete` handles the rest, and
   * the row is not removed here.
   */
  protected deleteRegion({ id }: WithId<Region>): void {
    void this.actions.delete({
      run: () => this.actions.send('multi-region:deleteRegion', id),
      done: 'ALL_REGIONS.region_deleted',
    });
  }
}
