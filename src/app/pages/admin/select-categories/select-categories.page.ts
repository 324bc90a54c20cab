/*
 * Lets the user check categories or brands in a modal and returns the whole list with its check
 * marks. The list is loaded on init, marked from the linked ids and kept in a signal that the
 * checklist updates. That signal also drives the view: undefined shows the loading state, an empty
 * list the empty state, and anything else the checklist with its save button.
 */
import { Component, inject, input, signal, type OnInit } from '@angular/core';
import type { FilterTarget, FilterTargetWithSublist } from '#domain/filter/filter';
import { ADMIN_KIT } from '#app/components/admin/index';
import { EmptyStateComponent } from '#app/components/ui/empty-state/empty-state.component';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { ErrorLog } from '#app/platform/log/error-log';
import { modalCloser } from '#app/platform/navigation/modal-closer';
import { FiltersService } from '#app/services/filters/filters.service';

/**
 * The result of the modal. Unchecked entries are included, so the caller has to look at active.
 */
export interface SelectCategoriesResult {
  /** Every active category or brand. `active` says whether it is checked. */
  list: readonly FilterTargetWithSublist[];
}

/** A modal that picks the categories or brands to which a filter applies. */
@Component({
  selector: 'app-select-categories',
  imports: [ADMIN_KIT, EmptyStateComponent, TranslatePipe],
  template: `
    <app-admin-page
      modal
      [heading]="type() === 'brands' ? 'ALL_BRANDS.header_text' : 'ADMIN_CATEGORIES.header_text'"
      [doneLabel]="dataList() ? 'SHARED.save' : undefined"
      (done)="close({ list: dataList() })"
    >
      @if (dataList(); as list) {
        @if (list.length) {
          <app-checklist [groups]="list" (groupsChange)="dataList.set($event)" />
        } @else {
          <app-empty-state icon="list" [title]="'SELECT_CATEGORIES.no_data' | translate" />
        }
      } @else {
        <app-loading-state [failed]="hasFailed()" (retry)="load()" />
      }
    </app-admin-page>
  `,
})
export default class SelectCategoriesPage implements OnInit {
  readonly type = input<'categories' | 'brands'>('categories');
  /** The ids to check at the start. */
  readonly linkedList = input<readonly string[]>([]);

  private readonly errors = inject(ErrorLog);
  private readonly filters = inject(FiltersService);
  protected readonly close = modalCloser();
  protected readonly dataList = signal<readonly FilterTargetWithSublist[] | undefined>(undefined);
  protected readonly hasFailed = signal(false);

  /**
   * Loading waits for this hook because the inputs are not set yet in the constructor.
   */
  ngOnInit(): void {
    void this.load();
  }

  protected async load(): Promise<void> {
    // Clears an earlier failure, so that a retry shows as loading again.
    this.hasFailed.set(false);
    const list = await this.errors.guard('select-categories:load', () =>
      this.type() === 'brands' ? this.filters.getBrands() : this.filters.getCategoriesWithSubcategories(),
    );
    // The active flag comes last and replaces the entry's own. With the linked ids ['b'], entry
    // 'a' becomes inactive and 'b' active, whatever they were before.
    const check = (entry: FilterTarget) => ({ ...entry, active: this.linkedList().includes(entry.id) });
    // Each sublist entry is marked by its own id, independently of its parent. Without a list, the
    // signal stays undefined.
    this.dataList.set(list?.map(entry => ({ ...check(entry), sublist: entry.sublist.map(check) })));
    // An empty array is truthy and counts as loaded; a missing list is the failure.
    this.hasFailed.set(!list);
  }
}
