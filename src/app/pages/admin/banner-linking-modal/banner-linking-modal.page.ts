import { Component, computed, input, signal } from '@angular/core';
import type { LinkTarget, RecordLinkKind } from '#domain/links/link-kind';
import { ADMIN_KIT } from '#app/components/admin/index';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { modalCloser } from '#app/platform/navigation/modal-closer';
import { LinkTargetListComponent } from './link-target-list.component.ts';

/** Modal that returns the product, category, brand or service that a link leads to. */
@Component({
  selector: 'app-banner-linking-modal',
  imports: [ADMIN_KIT, LinkTargetListComponent, TranslatePipe],
  template: `
    @let kind = linkType();
    <app-admin-page
      modal
      searchLabel="BANNER_LINKING_MODAL.search_placeholder"
      [heading]="{
        text: ('BANNER_LINKING_MODAL.header_text' | translate) + ': ' + (kindLabel() | translate),
      }"
      [(search)]="search"
    >
      @if (kind === 'product') {
        <app-product-picker
          single
          pickLabel="SHARED.select"
          pickedLabel="BANNER_LINKING_MODAL.selected"
          [search]="search()"
          [picked]="[linkId()]"
          [pick]="product => selectValue({ id: product.id, name: product.data.prodName })"
        />
      } @else {
        <app-link-target-list
          [kind]="kind"
          [search]="search()"
          [selectedId]="linkId()"
          (pick)="selectValue($event)"
        />
      }
    </app-admin-page>
  `,
})
export default class BannerLinkingModalPage {
  readonly linkType = input<RecordLinkKind>('product');
  /** The id of the link's current target. */
  readonly linkId = input('');

  protected readonly kindLabel = computed(() => `BANNER_LINKING_MODAL.${this.linkType()}` as const);

  protected readonly search = signal('');
  protected readonly selectValue: (target: LinkTarget) => Promise<void> = modalCloser();
}
