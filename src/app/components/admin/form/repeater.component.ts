import { afterNextRender, Component, ElementRef, inject, Injector, input } from '@angular/core';
import type { FieldState } from '@angular/forms/signals';
import { IonButton, IonIcon } from '#app/platform/ionic';
import type { LabelKey } from '#app/platform/labels/label-keys';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';

/** Repeating rows of fields, such as price slabs or pincodes. A table on wide screens, blocks on phones. */
@Component({
  selector: 'app-repeater',
  imports: [IonButton, IonIcon, TranslatePipe],
  template: `
    <ng-content />
    <ion-button fill="outline" size="small" (click)="add()">
      <ion-icon slot="start" name="add" aria-hidden="true" />
      <span class="sentence-case">{{ addLabel() | translate }}</span>
    </ion-button>
  `,
  styles: `
    ion-button {
      margin: 0;
    }
  `,
  host: { class: 'full' },
})
export class RepeaterComponent<Row extends object> {
  readonly rows = input.required<() => Pick<FieldState<readonly Row[]>, 'value'>>();
  /** The values of a new row. */
  readonly blank = input.required<NoInfer<Row>>();
  readonly addLabel = input<LabelKey>('SHARED.add');

  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly injector = inject(Injector);

  remove(index: number): void {
    this.rows()().value.update(rows => rows.toSpliced(index, 1));
  }

  protected add(): void {
    // A deep copy, because signal forms track rows by a symbol that they put on the object.
    this.rows()().value.update(rows => [...rows, structuredClone(this.blank())]);
    const focus = () => this.host.querySelector<HTMLElement>('app-repeater-row:last-of-type input')?.focus();
    afterNextRender(focus, { injector: this.injector });
  }
}

@Component({
  selector: 'app-repeater-row',
  imports: [IonIcon, TranslatePipe],
  template: `
    <div class="fields"><ng-content /></div>
    <button
      type="button"
      class="bare-button"
      [attr.aria-label]="'ADMIN_KIT.remove_number' | translate: { number: index() + 1 }"
      (click)="repeater.remove(index())"
    >
      <ion-icon name="trash-outline" aria-hidden="true" />
    </button>
  `,
  styleUrl: './repeater-row.component.css',
  host: { role: 'group', '[attr.aria-label]': 'index() + 1' },
})
export class RepeaterRowComponent {
  readonly index = input.required<number>();
  protected readonly repeater = inject(RepeaterComponent);
}
