import { Component, computed, inject, input, output } from '@angular/core';
import type { LinkTarget } from '#domain/links/link-kind';
import { ADMIN_KIT, PagedList } from '#app/components/admin/index';
import { StatusChipComponent } from '#app/components/ui/status-chip/status-chip.component';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { LinkTargets, type LinkCandidate, type ListedLinkKind } from '#app/services/banners/link-targets';

/** All categories, brands or services. They are read once, and the search narrows them by name. */
@Component({
  selector: 'app-link-target-list',
  imports: [ADMIN_KIT, StatusChipComponent, TranslatePipe],
  template: `
    <app-resource-list
      emptyIcon="search"
      [list]="list"
      [emptyText]="{
        text: 'BANNER_LINKING_MODAL.no_available' | translate: { kind: (kindLabel() | translate) },
      }"
    >
      @for (row of list.visible(); track row.id) {
        <app-resource-row [name]="row.target.name" [image]="row.image" (open)="pick.emit(row.target)">
          @if (row.id === selectedId()) {
            <app-status-chip tone="good">{{ 'BANNER_LINKING_MODAL.selected' | translate }}</app-status-chip>
          }
        </app-resource-row>
      }
    </app-resource-list>
  `,
  styles: `
    :host {
      display: contents;
    }
  `,
})
export class LinkTargetListComponent {
  readonly kind = input.required<ListedLinkKind>();
  readonly search = input('');
  readonly selectedId = input('');
  readonly pick = output<LinkTarget>();

  protected readonly kindLabel = computed(() => `BANNER_LINKING_MODAL.${this.kind()}` as const);
  private readonly targets = inject(LinkTargets);
  private candidates: readonly LinkCandidate[] | undefined;

  protected readonly list = new PagedList<LinkCandidate>({
    search: this.search,
    load: async text => {
      this.candidates ??= await this.targets.list(this.kind());
      const rows = this.candidates.filter(({ target }) =>
        target.name.toLowerCase().includes(text.toLowerCase()),
      );
      return { rows, hasMore: false };
    },
  });
}
