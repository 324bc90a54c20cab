import { afterNextRender, Component, ElementRef, inject, input } from '@angular/core';
import { IonButton, IonIcon } from '#app/platform/ionic';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { ManualPayment } from './manual-payment.ts';

/** The image that the customer has chosen as proof of payment. */
@Component({
  selector: 'app-payment-proof',
  imports: [IonButton, IonIcon, TranslatePipe],
  template: `
    <div class="row">
      <h2>{{ heading() }}</h2>
      <ion-button
        fill="clear"
        [attr.aria-label]="'SHARED.delete' | translate"
        (click)="manual.userScreenShot.set('')"
      >
        <ion-icon slot="icon-only" name="trash-outline" aria-hidden="true" />
      </ion-button>
    </div>
    <button type="button" class="bare-button image" (click)="manual.imgZoom(manual.userScreenShot())">
      <img width="250" height="250" [src]="manual.userScreenShot()" [alt]="heading()" />
    </button>
  `,
  styleUrl: './manual-payment.css',
})
export class PaymentProofComponent {
  readonly heading = input.required<string>();

  protected readonly manual = inject(ManualPayment);

  constructor() {
    const host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    afterNextRender(() => host.scrollIntoView({ behavior: 'smooth', block: 'center' }));
  }
}
