import { Component, input } from '@angular/core';
import { FormField, type FieldTree } from '@angular/forms/signals';
import { LoadingStateComponent } from '#app/components/ui/loading-state/loading-state.component';
import { IonSpinner } from '#app/platform/ionic';
import type { LabelKey } from '#app/platform/labels/label-keys';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import type { RegionOptions } from '../region-options.ts';
import { MultiSelectComponent } from './multi-select.component.ts';

/** The regions in which customers see a record. Shows nothing if the shop has no regions. */
@Component({
  selector: 'app-region-field',
  imports: [FormField, IonSpinner, LoadingStateComponent, MultiSelectComponent, TranslatePipe],
  template: `
    @if (regions().list(); as options) {
      @if (options.length) {
        <app-multi-select
          [label]="label()"
          [hint]="field()().value().length ? undefined : 'ADMIN_KIT.no_region'"
          [options]="options"
          [formField]="field()"
        />
      }
    } @else {
      <app-loading-state for="multi-region:getAllActiveRegions" (retry)="regions().load()">
        <ion-spinner name="dots" [attr.aria-label]="'SHARED.please_wait' | translate" />
      </app-loading-state>
    }
  `,
  styles: `
    :host(:empty) {
      display: none;
    }
  `,
  host: { class: 'full' },
})
export class RegionFieldComponent {
  readonly label = input.required<LabelKey>();
  readonly field = input.required<FieldTree<readonly string[]>>();
  readonly regions = input.required<RegionOptions>();
}
