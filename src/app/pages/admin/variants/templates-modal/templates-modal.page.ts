/*
 * Works in two steps within one modal: a list of templates, then the checkboxes of the opened one.
 * The signal for the opened template decides which step is rendered and whether the done button
 * has a label. Choices gather in a second signal, and done closes the modal with the type of the
 * template and those values. Going back to the list drops the choices.
 */
import { Component, computed, signal } from '@angular/core';
import type { VariantTemplate } from '#domain/variants/variant-type';
import { ADMIN_KIT, ResourceList } from '#app/components/admin/index';
import { IonIcon } from '#app/platform/ionic';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { modalCloser } from '#app/platform/navigation/modal-closer';

/** A modal that returns a variant template with the values that the user chose, in the order of choosing. */
@Component({
  selector: 'app-templates-modal',
  imports: [ADMIN_KIT, IonIcon, TranslatePipe],
  template: `
    <app-admin-page
      modal
      heading="TEMPLATES_MODAL.header_text"
      [doneLabel]="opened() ? 'TEMPLATES_MODAL.add' : undefined"
      (done)="close({ type: opened()?.type, values: selectedValues() })"
    >
      @if (opened(); as template) {
        <h2>
          <button
            type="button"
            class="bare-button"
            [attr.aria-label]="'SHARED.back' | translate"
            (click)="open()"
          >
            <ion-icon name="arrow-back" aria-hidden="true" />
          </button>
          {{ 'TEMPLATES_MODAL.select' | translate: { type: template.type } }}
        </h2>
        <app-section>
          <div class="full">
            <label class="all">
              {{ 'TEMPLATES_MODAL.select_all' | translate }}
              <input
                type="checkbox"
                [checked]="isAllSelected()"
                (change)="selectedValues.set(isAllSelected() ? [] : template.values)"
              />
            </label>
            @for (value of template.values; track $index) {
              <label>
                <bdi>{{ value }}</bdi>
                <input
                  type="checkbox"
                  [checked]="selectedValues().includes(value)"
                  (change)="toggle(value)"
                />
              </label>
            }
          </div>
        </app-section>
      } @else {
        @if (templates.visible().length) {
          <h2>{{ 'TEMPLATES_MODAL.select_template' | translate }}</h2>
        }
        <app-resource-list [list]="templates" emptyText="TEMPLATES_MODAL.no_templates_available">
          @for (template of templates.visible(); track template.id) {
            <app-resource-row
              [name]="template.id"
              [detail]="template.values.join(', ')"
              (open)="open(template)"
            >
              <ion-icon name="chevron-forward" color="primary" aria-hidden="true" />
            </app-resource-row>
          }
        </app-resource-list>
      }
    </app-admin-page>
  `,
  styles: `
    h2,
    label {
      display: flex;
      align-items: center;
      min-block-size: var(--touch-target);
    }
    h2 {
      margin: 0 0 var(--space-xs);
      font-size: var(--text-l);
      font-weight: 700;
    }
    app-section {
      padding-block: var(--space-xs);
    }
    label {
      justify-content: space-between;
      cursor: pointer;
    }
    .all {
      border-block-end: 1px solid var(--color-divider);
      font-weight: 600;
    }
    input {
      inline-size: 20px;
      block-size: 20px;
      accent-color: var(--brand-strong);
    }
  `,
})
export default class TemplatesModalPage {
  protected readonly close = modalCloser();
  protected readonly templates = new ResourceList({
    request: ['variants:getAllTemplates'],
    rows: 'variants:publishAllTemplates',
  });
  /**
   * Undefined means that the list of templates is shown.
   */
  protected readonly opened = signal<VariantTemplate | undefined>(undefined);
  /**
   * Kept in the order of choosing, except that the checkbox for all values takes over the order of
   * the template.
   */
  protected readonly selectedValues = signal<readonly string[]>([]);
  /**
   * Compares counts only, which is enough because the choices come from the opened template. With
   * 3 values, 2 chosen give false and 3 give true. The check for more than zero keeps the box
   * unchecked for a template without values, where 0 would equal 0.
   */
  protected readonly isAllSelected = computed(
    () => this.selectedValues().length > 0 && this.selectedValues().length === this.opened()?.values.length,
  );

  /** Shows the values of a template, or the list of templates. */
  protected open(template?: VariantTemplate): void {
    // Both signals change together. Without the reset, values chosen in one template could be
    // returned with the type of another.
    this.opened.set(template);
    this.selectedValues.set([]);
  }

  /**
   * Adds a value at the end or takes it out, so unchecking and checking again moves it to the last
   * place: from S, M, L, toggling S twice gives M, L, S.
   */
  protected toggle(value: string): void {
    // Builds a new array each time, because a signal does not notify its readers when the same
    // array is changed in place. This also leaves the template's own values untouched after all of
    // them were selected.
    this.selectedValues.update(values =>
      values.includes(value) ? values.filter(each => each !== value) : [...values, value],
    );
  }
}
