/*
 * Renders one button per name and reports taps to the parent. It keeps no list of its own, so a
 * chip stays until the parent passes `names` without it.
 */
import { Component, input, output } from '@angular/core';
import { IonIcon } from '#app/platform/ionic';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';

/** Chosen values as chips. A tap on a chip emits its index. */
@Component({
  selector: 'app-chip-list',
  imports: [IonIcon, TranslatePipe],
  template: `
    @for (name of names(); track $index) {
      <button
        type="button"
        class="bare-button"
        [attr.aria-label]="('ADMIN_SETTINGS.remove' | translate) + ': ' + name"
        [disabled]="disabled()"
        (click)="remove.emit($index)"
      >
        <span>
          <bdi>{{ name }}</bdi>
          <ion-icon name="close" aria-hidden="true" />
        </span>
      </button>
    }
  `,
  styles: `
    :host {
      display: flex;
      flex-wrap: wrap;
      column-gap: var(--space-s);
    }
    span {
      display: flex;
      align-items: center;
      gap: var(--space-xs);
      padding: 6px var(--space-m);
      border-radius: var(--radius-full);
      background: var(--color-divider);
      font-size: var(--text-s);
      font-weight: 600;
      overflow-wrap: anywhere;
    }
  `,
})
export class ChipListComponent {
  /**
   * Equal names are allowed: chips are tracked by position, and the emitted index tells two of
   * them apart.
   */
  readonly names = input.required<readonly string[]>();
  /**
   * Disables the buttons themselves, so a tap emits nothing.
   */
  readonly disabled = input(false);
  /**
   * The index refers to the current `names`. The parent must look it up in the list from which it
   * built them.
   */
  readonly remove = output<number>();
}
