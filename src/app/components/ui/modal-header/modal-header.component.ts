import { Component, input } from '@angular/core';
import { IonButton, IonButtons, IonHeader, IonIcon, IonTitle, IonToolbar } from '#app/platform/ionic';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { modalCloser } from '#app/platform/navigation/modal-closer';

/** A modal's header with a close button. A projected `ion-toolbar` becomes a second row. */
@Component({
  selector: 'app-modal-header',
  imports: [IonButton, IonButtons, IonHeader, IonIcon, IonTitle, IonToolbar, TranslatePipe],
  template: `
    <ion-header>
      <ion-toolbar>
        <ion-title>{{ headerTxt() }}</ion-title>
        @if (closeBtn()) {
          <ion-buttons slot="end">
            <ion-button [attr.aria-label]="'SHARED.close' | translate" (click)="close()">
              <ion-icon slot="icon-only" name="close" aria-hidden="true" />
            </ion-button>
          </ion-buttons>
        }
      </ion-toolbar>
      <ng-content />
    </ion-header>
  `,
  styles: `
    :host {
      display: contents;
    }
  `,
})
export class ModalHeaderComponent {
  readonly headerTxt = input('');
  readonly closeBtn = input(true);
  protected readonly close = modalCloser();
}
