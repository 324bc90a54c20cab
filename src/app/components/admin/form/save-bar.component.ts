import { afterNextRender, Component, DestroyRef, inject, Injector, input, output } from '@angular/core';
import { IonButton, IonSpinner } from '#app/platform/ionic';
import type { LabelKey } from '#app/platform/labels/label-keys';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { AdminPageComponent } from '../page/admin-page.component.ts';
import type { Editor } from './editor.ts';
import { TypedNumbersPipe } from './typed-numbers.pipe.ts';

/** The sticky footer of an editor: error message, optional Delete, and Save. */
@Component({
  selector: 'app-save-bar',
  imports: [IonButton, IonSpinner, TranslatePipe, TypedNumbersPipe],
  template: `
    @let state = editor();
    <p role="status">
      @if (state.error(); as error) {
        <span>{{ error.message | translate: (error | typedNumbers) }}</span>
      }
    </p>
    @if (canDelete()) {
      <ion-button fill="clear" color="danger" [disabled]="state.saving()" (click)="delete.emit()">
        {{ 'SHARED.delete' | translate }}
      </ion-button>
    }
    <ion-button class="save" [disabled]="!state.loaded()" (click)="save()">
      <span [class.busy]="state.saving()">{{ saveLabel() | translate }}</span>
      @if (state.saving()) {
        <ion-spinner name="dots" color="light" aria-hidden="true" />
      }
    </ion-button>
  `,
  styles: `
    :host {
      display: flex;
      flex: 1;
      flex-wrap: wrap;
      align-items: center;
      column-gap: var(--space-s);
    }
    p {
      flex: 1 1 100%;
      margin: 0;
      color: var(--bad);
      font-size: var(--text-s);
      font-weight: 600;
    }
    p span {
      display: block;
      margin-block-end: var(--space-s);
    }
    p span::first-letter {
      text-transform: uppercase;
    }
    ion-button {
      margin: 0;
    }
    .save {
      flex: 1;
    }
    .busy {
      opacity: 0;
    }
    ion-spinner {
      position: absolute;
    }
    @media (min-width: 600px) {
      p {
        flex-basis: 0;
        font-size: inherit;
      }
      p span {
        margin: 0;
      }
      .save {
        flex: none;
        min-inline-size: 10rem;
      }
    }
  `,
})
export class SaveBarComponent {
  readonly editor = input.required<Pick<Editor<object>, 'error' | 'loaded' | 'saving' | 'save'>>();
  readonly saveLabel = input<LabelKey>('SHARED.save');
  readonly canDelete = input(false);
  readonly delete = output();

  private readonly destroyRef = inject(DestroyRef);
  private readonly injector = inject(Injector);
  private readonly page = inject(AdminPageComponent);

  protected async save(): Promise<void> {
    await this.editor().save();
    // The user may have left the page during the save.
    if (this.editor().error() && !this.destroyRef.destroyed)
      afterNextRender(() => this.page.focusFirstError(), { injector: this.injector });
  }
}
