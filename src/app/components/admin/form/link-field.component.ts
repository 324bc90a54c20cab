import { Component, computed, inject, input, model } from '@angular/core';
import type { FormValueControl } from '@angular/forms/signals';
import type { BannerLink } from '#domain/links/banner-link';
import {
  createLink,
  findLinkKind,
  LINK_KINDS,
  type LinkKind,
  type LinkTarget,
  type RecordLinkKind,
} from '#domain/links/link-kind';
import { ConfigService } from '#app/platform/config/config.service';
import { LabelService } from '#app/platform/labels/label.service';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { ModalPages } from '#app/platform/navigation/modal-pages';
import { Dialogs } from '#app/services/dialogs/dialogs';
import { FieldComponent, FieldControl, InputDirective } from './field.component.ts';

const MAX_SEARCH_LENGTH = 200;

/** Chooses what a tap on a banner, pop-up or offer opens: first the kind of link, then its target. */
@Component({
  selector: 'app-link-field',
  imports: [FieldComponent, InputDirective, TranslatePipe],
  // Buttons, because the arrow keys of a radio group would open a dialog at every step.
  template: `
    <app-field [control]="this">
      <div class="kinds" role="group" [appInput]="this">
        @for (kind of kinds(); track kind) {
          <button
            type="button"
            class="bare-button"
            [attr.aria-pressed]="kind === currentKind()"
            [disabled]="disabled()"
            (click)="selectLinkType(kind)"
          >
            <span>
              {{ kindLabel(kind) | translate }}
              @if (kind === currentKind() && value().name) {
                <small>
                  <bdi>{{ value().name }}</bdi>
                </small>
              }
            </span>
          </button>
        }
        <!-- A link that only the command line can write, such as one to a subcategory. -->
        @if (!currentKind()) {
          <button type="button" class="bare-button" aria-pressed="true" disabled>
            <span>
              <bdi>{{ value().name || value().url || value().type }}</bdi>
            </span>
          </button>
        }
      </div>
    </app-field>
  `,
  styles: `
    .kinds {
      display: grid;
      grid-template-columns: repeat(auto-fill, minmax(9.5rem, 1fr));
      grid-auto-rows: minmax(56px, auto);
      gap: var(--space-s);
    }
    button {
      justify-content: start;
      gap: 10px;
      padding: 6px var(--space-m);
      border: 1px solid var(--color-inactive);
      border-radius: var(--radius-s);
      line-height: 1.25;
      overflow-wrap: anywhere;
    }
    button::before {
      content: '';
      flex: none;
      box-sizing: border-box;
      inline-size: 18px;
      block-size: 18px;
      border: 2px solid var(--color-outline);
      border-radius: 50%;
    }
    [aria-pressed='true'] {
      border-color: var(--brand-strong);
      background: var(--brand-soft);
      font-weight: 600;
    }
    [aria-pressed='true']::before {
      border: 6px solid var(--brand-strong);
    }
    small {
      display: -webkit-box;
      overflow: hidden;
      -webkit-box-orient: vertical;
      -webkit-line-clamp: 2;
      color: var(--color-text-secondary);
      font-size: var(--text-s);
      font-weight: 400;
    }
  `,
  host: { class: 'full' },
})
export class LinkFieldComponent extends FieldControl implements FormValueControl<BannerLink> {
  readonly value = model(createLink('none'));
  /** A kind that this editor does not offer. */
  readonly without = input<LinkKind>();

  private readonly config = inject(ConfigService);
  private readonly dialogs = inject(Dialogs);
  private readonly labels = inject(LabelService);
  protected readonly kindLabel = (kind: LinkKind) => `BANNER_SETTINGS.${kind}` as const;
  private readonly modals = inject(ModalPages);
  private isChoosing = false;

  protected readonly kinds = computed(() => {
    const { referralFeature, membership } = this.config.environment;
    const features: Partial<Record<LinkKind, boolean>> = { refer_and_earn: referralFeature, membership };
    return LINK_KINDS.filter(kind => features[kind] !== false && kind !== this.without());
  });

  protected readonly currentKind = computed(() => {
    const kind = findLinkKind(this.value().type, this.labels.labels.BANNER_SETTINGS);
    return this.kinds().find(offered => offered === kind);
  });

  protected async selectLinkType(kind: LinkKind): Promise<void> {
    if (this.isChoosing) return;
    this.isChoosing = true;
    const current = kind === this.currentKind() ? this.value() : undefined;
    const link = await this.chooseLink(kind, current).finally(() => (this.isChoosing = false));
    // Cancelling keeps a link of the same kind. A new kind without a target is no link.
    this.value.set(link ?? current ?? createLink('none'));
  }

  /** Resolves to undefined if the user cancels. */
  private async chooseLink(kind: LinkKind, current?: BannerLink): Promise<BannerLink | undefined> {
    switch (kind) {
      case 'none':
      case 'refer_and_earn':
      case 'membership':
        return createLink(kind);
      case 'search':
        return this.promptSearchText(current?.name);
      default:
        return this.pickRecord(kind, typeof current?.id === 'string' ? current.id : '');
    }
  }

  private async pickRecord(linkType: RecordLinkKind, linkId: string): Promise<BannerLink | undefined> {
    const componentProps = { linkType, linkId };
    const target: LinkTarget | undefined = await this.modals.open('banner-linking-modal', { componentProps });
    return target && createLink(linkType, target);
  }

  private async promptSearchText(value = ''): Promise<BannerLink | undefined> {
    const { SHARED, BANNER_SETTINGS } = this.labels.labels;
    const { search_text: header, enter_search_text: placeholder } = BANNER_SETTINGS;
    const attributes = { 'aria-label': header, maxlength: MAX_SEARCH_LENGTH };
    const { role, data } = await this.dialogs.presentDialog({
      header,
      inputs: [{ name: 'searchTxt', value, placeholder, attributes }],
      buttons: [
        { text: SHARED.cancel, role: 'cancel' },
        { text: SHARED.add, role: 'confirm' },
      ],
    });
    if (role !== 'confirm') return undefined;
    const name = (data as { values: { searchTxt: string } }).values.searchTxt;
    if (name) return createLink('search', { id: '', name });
    void this.dialogs.presentToast(BANNER_SETTINGS.please_enter_valid_data, 2000, 'above-footer');
    return createLink('none');
  }
}
